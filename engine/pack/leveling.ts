// What Level Up does: the hit die, where each level's hit points are kept, what a new level asks for.
import { checkColumnValue } from '../terms.ts'
import type { Column, Formula, Leveling, Pack, PackList } from '../types.ts'
import { isRecord, numberOr } from './checks.ts'
import { contextOf, isColumn, isGiven } from './columns.ts'
import { named, readFormula } from './formulas.ts'
import { readLevelChoices } from './level-choices.ts'
import type { Reporter } from './problems.ts'
import { textOr } from './stats.ts'

type Raw = Record<string, unknown>

/**
 * Used when neither the block nor its level field gives a maximum.
 */
const DEFAULT_MAX_LEVEL = 20
/**
 * The two members of `methodValues` that are read; others are passed over without a message.
 */
const WAYS = ['roll', 'average'] as const

/**
 * The blocks that must be filled before leveling is read, since names in it are looked up there.
 */
export type LevelingContext = Pick<Pack, 'fields' | 'resources' | 'lists' | 'catalogs'>

/**
 * Past the first two tests a fault doesn't end the reading: each member is still checked, so an
 * author sees the problems together, and a result comes back even when some were reported.
 */
export function readLeveling(
  { leveling: written }: Raw,
  reporter: Reporter,
  pack: LevelingContext,
): Leveling | null {
  if (written === undefined) return null
  if (!isRecord(written)) {
    reporter.error(['leveling'], '"leveling" must be an object')
    return null
  }
  const field = pack.fields.find(({ key }) => key === written.field)
  // The optional chaining covers both cases at once, a field that doesn't exist and one of another
  // type.
  if (field?.type !== 'number') {
    reporter.error(['leveling', 'field'], 'leveling.field must name a number field (the level)')
  }
  // A missing or null hit die becomes an empty formula, which fails to parse and is reported. That
  // is how this member and `average` are made required.
  const hitDie = readMember('hitDie', written.hitDie ?? '', reporter)
  const average = readMember('average', written.average ?? '', reporter)
  const list = pack.lists.find(({ key }) => key === written.list)
  if (!list) {
    reporter.error(
      ['leveling', 'list'],
      "leveling.list must name a list (each level's hit points are kept there)",
    )
  }
  // Without a list there are no columns to compare with, so they are skipped and the author gets
  // one message, not several.
  const methodColumn = list ? checkLevelColumns(written, list, reporter) : undefined
  const grow = readGrowing(written.grow, pack, reporter)
  // Needs the column found above, because the values are checked against it.
  const methodValues = readMethodValues(written.methodValues, methodColumn, reporter)
  // Unlike the hit die this one is optional: left out, it is null and no problem is reported.
  const perLevel = isGiven(written.perLevel)
    ? readMember('perLevel', written.perLevel, reporter)
    : null
  // Names are kept as text even when their lookup failed, and an absent one becomes "(none)". Both
  // numbers are rounded down.
  return {
    field: named(written.field),
    max: Math.floor(numberOr(written.max, field?.max ?? DEFAULT_MAX_LEVEL)),
    grow,
    hitDie,
    average,
    list: named(written.list),
    levelColumn: named(written.levelColumn),
    rollColumn: named(written.rollColumn),
    methodColumn: textOr(written.methodColumn, null),
    methodValues,
    perLevel,
    minimumPerLevel: Math.floor(numberOr(written.minimumPerLevel, 1)),
    choices: readLevelChoices(written.choices, reporter, pack),
  }
}

/**
 * Gives null after a fault, which `readFormula` has reported under the member's own path. The
 * variables it collects are dropped here.
 */
function readMember(
  member: string,
  written: unknown,
  reporter: Reporter,
): Pick<Formula, 'formula' | 'ast'> | null {
  const place = { reporter, path: ['leveling', member], label: `leveling.${member}`, caret: false }
  const formula = readFormula(written, place)
  return formula && { formula: formula.formula, ast: formula.ast }
}

/** Checks the columns that keep a level; gives the one that says how it was gained. */
function checkLevelColumns(written: Raw, list: PackList, reporter: Reporter): Column | undefined {
  const { columns } = contextOf(list, [], reporter)
  // Tests the two columns separately, so both can be reported in one run.
  for (const member of ['levelColumn', 'rollColumn']) {
    if (isColumn(columns, written[member], 'number')) continue
    reporter.error(
      ['leveling', member],
      `leveling.${member} must be a number column of list "${list.key}"`,
    )
  }
  // Undefined has two meanings for the caller: no method column was asked for, or the one named
  // doesn't exist. Just the second is a problem, reported below.
  if (!isGiven(written.methodColumn)) return undefined
  const column = list.columns.find(({ key }) => key === written.methodColumn)
  if (!column) {
    reporter.error(
      ['leveling', 'methodColumn'],
      `list "${list.key}" has no column "${named(written.methodColumn)}"`,
    )
  }
  return column
}

/** The resources whose values rise with their maximum when a level is gained. */
function readGrowing(
  written: unknown,
  { resources }: LevelingContext,
  reporter: Reporter,
): string[] {
  if (!Array.isArray(written)) return []
  const known = new Set<unknown>(resources.map(({ key }) => key))
  const growing: string[] = []
  // Keeps the written order. An unknown key is reported and left out, so ['hp', 'mp'] with no "mp"
  // gives ['hp'].
  for (const key of written) {
    if (typeof key === 'string' && known.has(key)) growing.push(key)
    else reporter.error(['leveling', 'grow'], `leveling.grow: no resource called "${named(key)}"`)
  }
  return growing
}

/** What the method column says of a level whose hit points were rolled, and of one that took the average. */
function readMethodValues(
  written: unknown,
  column: Column | undefined,
  reporter: Reporter,
): Leveling['methodValues'] {
  const values: Leveling['methodValues'] = {}
  if (!isRecord(written)) return values
  for (const way of WAYS) {
    const value = written[way]
    // A way that isn't written stays absent from the result, with no default put in its place.
    if (value === undefined) continue
    // Stored before the check, so a value with a fault is still in the result beside its message.
    values[way] = value
    // Without a column there is nothing to compare with and the value passes. With a select of
    // "rolled" and "average", a `roll` of "dice" is reported as not one of them.
    const fault = column ? checkColumnValue(column, value, []) : null
    if (fault) {
      reporter.error(['leveling', 'methodValues', way], `leveling.methodValues.${way}: ${fault}`)
    }
  }
  return values
}
