// Names that are looked up only while somebody plays. One that nothing holds counts as 0 there, or leaves
// a spell without its save, and nobody is told. So the pack's author is, when the pack loads.
import { collectVariables } from '../formula/evaluate.ts'
import { NUMERIC_FIELD_TYPES, shown } from '../terms.ts'
import type { ColumnType, FormulaNode, Pack, PackList, PathStep } from '../types.ts'
import { suggest } from './checks.ts'
import { isGiven } from './columns.ts'
import { named } from './formulas.ts'
import { NEVER } from './level-choices.ts'
import type { Reporter } from './problems.ts'

type Path = readonly PathStep[]

/**
 * Both recharge and recover keep their rules under these keys; `as const` keeps the literal types,
 * so that a kind can index them.
 */
const REST_KINDS = ['short', 'long'] as const
/**
 * Suffixes tried behind a slot prefix: "slots" stands for slots1 to slots9.
 */
const SLOT_LEVELS = [1, 2, 3, 4, 5, 6, 7, 8, 9]

/**
 * Both members only warn, so nothing found through them keeps a pack from loading. A plain name is
 * compared with a set the caller picks, a formula's names with the pack's knownVariables.
 */
interface Checker {
  /** Warns unless the name is one of those known; `what` says what they are. */
  name(name: unknown, known: ReadonlySet<string>, what: string, label: string, path: Path): void
  /** Warns of every name in the formula that holds no number. */
  formula(ast: FormulaNode, label: string, path: Path, also?: string): void
}

/**
 * Run this once the blocks are read and pack.knownVariables is filled, because the formula checks
 * compare against that set.
 */
export function checkLooseNames(pack: Pack, reporter: Reporter): void {
  const check = checkerFor(pack, reporter)
  // Kept apart from the numbers below: slot pools have to be resources, while a pact level may be
  // any number on the sheet.
  const resources = new Set(pack.resources.map(({ key }) => key))
  const numbers = sheetNumbers(pack)
  for (const list of pack.lists) {
    checkSaves(list, numbers, check)
    checkCasting(list, numbers, resources, check)
    checkRecharge(list, check)
  }
  checkRests(pack, check)
  checkLevels(pack, check)
}

function checkerFor({ knownVariables }: Pack, reporter: Reporter): Checker {
  return {
    name(name, known, what, label, path) {
      // A value that isn't a string can't match, and gets its warning without a hint because there
      // is no text to compare.
      if (typeof name === 'string' && known.has(name)) return
      const hint = typeof name === 'string' ? suggest(name, known, reporter) : undefined
      reporter.warn(path, `${label} names "${named(name)}", which isn't ${what}`, hint)
    },
    formula(ast, label, path, also) {
      for (const name of collectVariables(ast)) {
        // `also` is one extra name that this formula may read although the pack as a whole doesn't
        // know it.
        if (knownVariables.has(name) || name === also) continue
        reporter.warn(
          path,
          `${label} reads "${name}", which isn't a number of this pack`,
          suggest(name, knownVariables, reporter),
        )
      }
    },
  }
}

/** What a sheet has a number for under a name of its own. */
function sheetNumbers({ attributes, fields, derived, resources }: Pack): ReadonlySet<string> {
  // This set is narrower than knownVariables, as it holds bare keys only. A saveDC of "hp" passes
  // where hp is a resource, but "resources.hp.max" is warned about, though a formula may read it.
  const numeric = fields.filter(({ type }) => NUMERIC_FIELD_TYPES.includes(type))
  return new Set([...attributes, ...numeric, ...derived, ...resources].map(({ key }) => key))
}

function columnsOf({ columns }: PackList, ...types: ColumnType[]): ReadonlySet<string> {
  return new Set(columns.filter(({ type }) => types.includes(type)).map(({ key }) => key))
}

function checkSaves(list: PackList, numbers: ReadonlySet<string>, check: Checker): void {
  const abilities = columnsOf(list, 'select', 'text', 'attribute')
  const ticks = columnsOf(list, 'boolean')
  // `at` is the entry's place in the file. Paths are built from it and not from a loop index,
  // which would drift once a faulty entry has been dropped.
  for (const { at, key, save, saveDC, halfOnSave } of list.rolls) {
    const members = [
      ['save', save, abilities, 'a select, text or attribute column of the list'],
      ['saveDC', saveDC, numbers, 'a number on the sheet'],
      ['halfOnSave', halfOnSave, ticks, 'a boolean column of the list'],
    ] as const
    for (const [member, name, known, what] of members) {
      // null stands for a member that the roll doesn't use.
      if (name === null) continue
      const path = ['lists', list.at, 'rolls', at, member]
      check.name(name, known, what, `list "${list.key}" roll "${key}": ${member}`, path)
    }
  }
}

/** Where a spell's level stands, and which pools its slots are. */
function checkCasting(
  list: PackList,
  numbers: ReadonlySet<string>,
  resources: ReadonlySet<string>,
  check: Checker,
): void {
  if (!list.casting) return
  const { levelColumn, slotPrefix, pactSlots, pactLevel } = list.casting
  const expect = (member: string, name: unknown, known: ReadonlySet<string>, what: string) =>
    check.name(name, known, what, `list "${list.key}" casting: ${member}`, [
      'lists',
      list.at,
      'casting',
      member,
    ])
  expect('levelColumn', levelColumn, columnsOf(list, 'number'), 'a number column of the list')
  const prefix = shown(slotPrefix)
  // One existing pool is enough, so a pack with only slots1 passes. When none of the nine exists,
  // the first is looked up to get a warning: the prefix "slot" is reported as "slot1", which is
  // close enough to suggest "slots1".
  if (isGiven(slotPrefix) && !SLOT_LEVELS.some((level) => resources.has(`${prefix}${level}`))) {
    expect('slotPrefix', `${prefix}1`, resources, 'a resource')
  }
  // Without pact slots the pact level isn't looked at either.
  if (!isGiven(pactSlots)) return
  expect('pactSlots', pactSlots, resources, 'a resource')
  expect('pactLevel', pactLevel, numbers, 'a number on the sheet')
}

function checkRecharge(list: PackList, check: Checker): void {
  const { recharge } = list
  if (!recharge) return
  // If no column has the key in `when`, this set is empty and each listed value gets a warning.
  const options = new Set(list.columns.find(({ key }) => key === recharge.when)?.options)
  // Options needn't be strings. The full set decides whether a value is fine; this one holds just
  // the strings, which can serve as suggestions.
  const texts = new Set([...options].filter((option) => typeof option === 'string'))
  for (const kind of REST_KINDS) {
    for (const [index, value] of recharge[kind].entries()) {
      if (options.has(value)) continue
      const label = `list "${list.key}" recharge.${kind}`
      const path = ['lists', list.at, 'recharge', kind, index]
      check.name(value, texts, `an option of column "${recharge.when}"`, label, path)
    }
  }
}

function checkRests({ resources, rests }: Pack, check: Checker): void {
  for (const { at, key, recover } of resources) {
    for (const kind of REST_KINDS) {
      const rule = recover[kind]
      // Only "add" rules carry a formula; "all" and "empty" have no names to check.
      if (rule?.mode !== 'add') continue
      const path = ['resources', at, 'recover', kind]
      check.formula(rule.ast, `resource "${key}" recover.${kind}`, path)
    }
  }
  if (!rests?.hitDice) return
  for (const member of ['die', 'bonus'] as const) {
    const path = ['rests', 'hitDice', member]
    check.formula(rests.hitDice[member], `rests.hitDice.${member}`, path)
  }
}

function checkLevels({ leveling }: Pack, check: Checker): void {
  if (!leveling) return
  for (const member of ['hitDie', 'average', 'perLevel'] as const) {
    const ast = leveling[member]?.ast
    // The average may be written in terms of the hit die, as in "hitDie / 2 + 1", though hitDie is
    // no variable of the pack.
    const also = member === 'average' ? 'hitDie' : undefined
    if (ast) check.formula(ast, `leveling.${member}`, ['leveling', member], also)
  }
  for (const { index, key, at } of leveling.choices) {
    const path = ['leveling', 'choices', index, 'at']
    // A choice's condition may also read the name in NEVER, which would otherwise be warned about.
    check.formula(at, `leveling choice "${key}".at`, path, NEVER)
  }
}
