// What the blocks of a pack name in each other. These checks run once every block is read, and each
// entry is pointed at by its place in the file.
import { FormulaError } from '../formula/error.ts'
import { collectVariables } from '../formula/evaluate.ts'
import { parse } from '../formula/parse.ts'
import { isRecord } from '../records.ts'
import { listed, ROLL_CONTEXT_VARIABLES, shown } from '../terms.ts'
import type { Pack } from '../types.ts'
import { checkFormula, formulaHint, keyHint } from './checks.ts'
import { orderDerived } from './derived-order.ts'
import { named } from './formulas.ts'
import type { Reporter } from './problems.ts'

/**
 * Matches "resources.hp.max" but not "resources.hp.value"; the anchors keep longer names out.
 */
const RESOURCE_MAXIMUM = /^resources\.\w+\.max$/

/** Experience and every kind of coin are counted in a field. */
export function checkCountedFields({ fields, experience, currency }: Pack, reporter: Reporter) {
  // Any field with this key will do here, whatever its type; coins below need a field of type
  // number.
  if (experience && !fields.some(({ key }) => key === experience.field)) {
    reporter.error(
      ['experience', 'field'],
      `"experience" counts up the field "${named(experience.field)}", which this pack doesn't define`,
      'add it to "fields" -- experience is something a player earns, not something calculated',
    )
  }
  const coins = currency?.denominations
  // Denominations that aren't an array are passed over without a report from here.
  if (!Array.isArray(coins)) return
  const numberFields = new Set<unknown>()
  for (const { key, type } of fields) if (type === 'number') numberFields.add(key)
  for (const [at, coin] of coins.entries()) {
    // Coins come unchecked. An entry that isn't a record is read as an empty one, so its field is
    // undefined and it is reported by its position: the third entry as coin "2".
    const { field, short = at } = isRecord(coin) ? coin : {}
    if (numberFields.has(field)) continue
    reporter.error(
      ['currency', 'denominations', at, 'field'],
      `the coin "${shown(short)}" is kept in the field "${named(field)}", which is not a number field on this pack`,
    )
  }
}

export function checkSkillAttributes({ skills, attributes }: Pack, reporter: Reporter): void {
  const keys = new Set(attributes.map(({ key }) => key))
  for (const { at, key, attribute } of skills) {
    // null means that the skill is linked to no attribute, which is allowed.
    if (attribute === null || keys.has(attribute)) continue
    reporter.error(
      ['skills', at, 'attribute'],
      `skill "${key}" is linked to attribute "${attribute}", which this pack doesn't define`,
      `defined attributes: ${listed(keys) || '(none)'}`,
    )
  }
}

/** The keys of the attributes, by their names in small letters. */
function keysByName({ attributes }: Pack): Map<string, string> {
  // An attribute with the key str and the name Strength gives "strength" -> "str", from which a
  // hint can point to the key when a formula uses the name. Of two names that differ only in case,
  // the later attribute wins.
  return new Map(attributes.map(({ key, name }) => [name.toLowerCase(), key]))
}

export function checkDerived(
  pack: Pack,
  textFields: ReadonlySet<string>,
  reporter: Reporter,
): void {
  const { derived, knownVariables: known } = pack
  const keys = keysByName(pack)
  for (const stat of derived) {
    const { at, key, outOf } = stat
    checkFormula(stat, reporter, ['derived', at, 'formula'], known, textFields, keys)
    // readKnownNames lists resource maximums among the names a formula may read, so being known
    // isn't enough here and the order of calculation needs its own check. Only the first such name
    // of a stat is reported.
    const maximum = stat.variables.find((name) => RESOURCE_MAXIMUM.test(name))
    if (maximum) {
      reporter.error(
        ['derived', at, 'formula'],
        `"${key}" reads ${maximum}, but resource maximums are calculated after derived stats`,
        'move the calculation into a derived stat and point the resource "max" at that instead',
      )
    }
    // null means that no `outOf` was given. That is fine for a stat unless it is drawn as a bar,
    // which is checked next.
    if (outOf !== null && !known.has(outOf)) {
      reporter.error(
        ['derived', at, 'outOf'],
        `"${key}" is measured out of "${outOf}", which nothing defines`,
        'name an attribute, a field or another derived stat',
      )
    }
    if (stat.display === 'bar' && outOf === null) {
      reporter.error(
        ['derived', at, 'display'],
        `"${key}" asks to be drawn as a bar but has no "outOf"`,
        'a bar is a fraction, so it needs the number it is measured against',
      )
    }
  }
}

/** The order in which derived stats can be calculated; empty when they read each other in a loop. */
export function readDerivedOrder({ derived }: Pack, reporter: Reporter): string[] {
  const { order, cycle } = orderDerived(derived)
  if (cycle) {
    // The loop is reported once, at the stat that opens it, and the message spells out the whole
    // chain.
    const first = derived.find(({ key }) => key === cycle[0])
    reporter.error(
      ['derived', first?.at ?? 0, 'formula'],
      `these derived stats depend on each other in a loop: ${cycle.join(' -> ')}`,
      'nothing can be calculated first, so the sheet could never be drawn -- break the loop',
    )
  }
  return order
}

/** The one formula that says what every skill's modifier is. */
export function readSkillModifier(
  written: unknown,
  pack: Pack,
  reporter: Reporter,
): Pick<Pack, 'skillMod' | 'skillModAst'> {
  // Text and tree go together: either both are set or both are null.
  const none = { skillMod: null, skillModAst: null }
  // Leaving skillMod out is allowed and silent. Any other value that isn't a formula, null and
  // blank text included, is an error.
  if (written === undefined) return none
  if (typeof written !== 'string' || written.trim() === '') {
    reporter.error(['skillMod'], '"skillMod" must be a formula string')
    return none
  }
  try {
    const tree = parse(written)
    for (const name of collectVariables(tree)) {
      // Roll names pass as well, since the formula is worked out for one skill at a time and may
      // read that skill's own values.
      if (pack.knownVariables.has(name) || isRollName(name)) continue
      reporter.error(
        ['skillMod'],
        `"skillMod" refers to "${name}", which this pack never defines`,
        keyHint(name, keysByName(pack)) ??
          `per-skill values available here: ${ROLL_CONTEXT_VARIABLES.join(', ')}`,
      )
    }
    // Unknown names have been reported by now, but the tree is still returned; the reported errors
    // are what keep the pack from loading.
    return { skillMod: written, skillModAst: tree }
  } catch (error) {
    // Only a fault in the formula is the pack author's to mend. Anything else is thrown on, so
    // that it isn't blamed on the pack.
    if (!(error instanceof FormulaError)) throw error
    reporter.error(['skillMod'], `"skillMod": ${error.message}`, formulaHint(written, error))
    return none
  }
}

export function checkResources(
  pack: Pack,
  textFields: ReadonlySet<string>,
  reporter: Reporter,
): void {
  const { resources, knownVariables: known } = pack
  const keys = keysByName(pack)
  // Either formula may be null: `max` can be a plain number, and a die is kept only for resources
  // displayed as dice. These formulas were stored unparsed by readResources, because they may name
  // things from blocks read later.
  for (const { at, dieFormula, maxFormula } of resources) {
    if (dieFormula)
      checkFormula(dieFormula, reporter, ['resources', at, 'die'], known, textFields, keys)
    if (maxFormula)
      checkFormula(maxFormula, reporter, ['resources', at, 'max'], known, textFields, keys)
  }
}

/** Only warnings: a template may name what exists first when the roll is made. */
export function checkRollTemplates(
  { rollTemplates, knownVariables: known }: Pack,
  reporter: Reporter,
): void {
  for (const { at, key, variables } of rollTemplates) {
    for (const name of variables) {
      // Unlike in a derived stat, an unknown name is no error here, as the thing being rolled may
      // supply it.
      if (known.has(name) || isRollName(name)) continue
      reporter.warn(
        ['rollTemplates', at, 'formula'],
        `roll template "${key}" uses "${name}", which isn't defined in this pack`,
        'fine if it comes from the thing being rolled; otherwise it will be treated as 0',
      )
    }
  }
}

/** Whether the name, or the record it reaches into, holds a value while something is rolled. */
function isRollName(name: string): boolean {
  // Only the part before the first dot counts: "a.b.c" is judged by "a", and what follows isn't
  // checked. The default is there for the type, since split returns at least one part here.
  const [first = name] = name.split('.', 1)
  return ROLL_CONTEXT_VARIABLES.includes(first)
}
