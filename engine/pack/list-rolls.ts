// The rolls a row of a list offers: an attack, its damage, a spell's healing.
import { KEY_PATTERN } from '../terms.ts'
import type { ConsumesRule, ListRoll } from '../types.ts'
import { markDice, warnOfDiceNotAdded } from './added-dice.ts'
import { isRecord, numberOr } from './checks.ts'
import { columnConditions, isColumn, isGiven, type ListContext } from './columns.ts'
import { named, readFormula } from './formulas.ts'
import { readAlso, readLeastDice, readScaleDice } from './roll-dice.ts'
import { withoutDice } from './rolls.ts'
import { textOr } from './stats.ts'

type Raw = Record<string, unknown>

/** Where a row says the kind of its damage, unless a roll names another column. */
const DAMAGE_TYPE = 'damageType'

/** "{damage}", or "{fireDamage?}" for dice that a row may do without. */
const PLACEHOLDER = /\{([A-Za-z_]\w*)\??\}/g

/**
 * The column types of every list as the pack wrote them, by list and column. A roll may use up what
 * stands in a list further down the file, which isn't read yet.
 */
export type WrittenColumns = ReadonlyMap<string, ReadonlyMap<string, unknown>>

/**
 * Works on raw input, before anything is validated, so malformed lists and columns are skipped
 * here without a report. For the test's `bag` it yields `kind` with undefined and `count` with
 * "number".
 */
export function writtenColumns(lists: readonly unknown[]): WrittenColumns {
  const written = new Map<string, Map<string, unknown>>()
  for (const list of lists) {
    // The first list with a key wins, just as `readLists` keeps the first and reports the later
    // ones as duplicates.
    if (!isRecord(list) || typeof list.key !== 'string' || written.has(list.key)) continue
    const types = new Map<string, unknown>()
    for (const column of Array.isArray(list.columns) ? list.columns : []) {
      if (!isRecord(column) || typeof column.key !== 'string' || types.has(column.key)) continue
      // A column without a type is stored with undefined. `has` therefore answers whether a column
      // exists, and `get` must not be used for that.
      types.set(column.key, column.type)
    }
    // A list without usable columns still gets an entry, an empty map, so a roll that draws from
    // it is told about the column and not that the list is undefined.
    written.set(list.key, types)
  }
  return written
}

export function readListRolls(
  written: unknown,
  list: ListContext,
  allColumns: WrittenColumns,
): ListRoll[] {
  if (!Array.isArray(written)) return []
  const rolls: ListRoll[] = []
  // `at` counts the entries as written, including those that are dropped, so that later problems
  // still point to the right place in the file.
  for (const [at, entry] of written.entries()) {
    const roll = readListRoll(entry, at, list, allColumns)
    if (roll) rolls.push(roll)
  }
  return rolls
}

/**
 * Null means the roll is left out, and a problem has been reported by then. Most lesser faults are
 * reported too, but the roll is still built, so that one load shows as many faults as possible;
 * `loadPack` returns no pack once any error is among them.
 */
function readListRoll(
  entry: unknown,
  at: number,
  list: ListContext,
  allColumns: WrittenColumns,
): ListRoll | null {
  const { reporter, columns } = list
  const path = [...list.path, 'rolls', at]
  if (!isRecord(entry) || typeof entry.key !== 'string' || !KEY_PATTERN.test(entry.key)) {
    reporter.error(path, `roll ${at} of list "${list.key}" needs a usable "key"`)
    return null
  }
  const { key, formula } = entry
  if (typeof formula !== 'string' || formula.trim() === '') {
    reporter.error(path, `roll "${key}" of list "${list.key}" has no "formula"`)
    return null
  }

  // Group 1 leaves out the braces and the question mark: `{damage} + {fire?}` gives `damage` and
  // `fire`. A name used twice stays twice in this array, and the Set below keeps it from being
  // reported twice.
  const placeholders = Array.from(formula.matchAll(PLACEHOLDER), (match) => match[1] ?? '')
  for (const name of new Set(placeholders)) {
    if (isColumn(columns, name, 'dice')) continue
    reporter.error(
      [...path, 'formula'],
      `roll "${key}" uses {${name}}, but only "dice" columns can be {placeholders}`,
      'numbers and ticks from the row can be named directly, without braces',
    )
  }
  const when = isColumn(columns, entry.when, 'boolean') ? entry.when : null
  // Only a missing `when` passes quietly. A written null is reported as well.
  if (entry.when !== undefined && when === null) {
    reporter.error(
      [...path, 'when'],
      `roll "${key}" is only offered "when" ${JSON.stringify(entry.when)}, which must be a boolean column`,
    )
  }
  const consumes = readConsumes(entry.consumes, key, path, list, allColumns)
  // Leaves before the formulas are read, so a roll with an unusable source adds no further
  // problems, and `checkLists` never sees it.
  if (consumes === 'unusable') return null
  const scaleDice = readScaleDice(entry.scaleDice, key, path, list)
  const multiplier =
    entry.diceMultiplier === undefined
      ? null
      : readFormula(entry.diceMultiplier, {
          reporter,
          path: [...path, 'diceMultiplier'],
          label: `roll "${key}" diceMultiplier`,
          caret: true,
        })
  // Dice and placeholders are no arithmetic, so a version without them goes along with the formula
  // as written. `ast` and `variables` therefore cover only the numeric part.
  const arithmetic = readFormula(
    formula,
    {
      reporter,
      path: [...path, 'formula'],
      label: `list "${list.key}" roll "${key}"`,
      caret: true,
    },
    withoutDice(formula, PLACEHOLDER),
  )
  // A formula that couldn't be read already has its problem, so the check for dice that aren't
  // added is left out for it.
  if (arithmetic) {
    const marked = formula.replace(PLACEHOLDER, markDice)
    const label = `list "${list.key}" roll "${key}"`
    warnOfDiceNotAdded(formula, marked, label, [...path, 'formula'], reporter)
  }

  // `usesModes` and `needsHit` are on unless the pack writes false, whereas `attack`, `damage` and
  // `heal` need a literal true. Variables fall back to an empty list where a formula failed, so
  // the later name check has nothing to report for it.
  return {
    at,
    key,
    name: textOr(entry.name, key),
    formula,
    placeholders,
    usesModes: entry.modes !== false,
    when,
    multiplier: multiplier?.formula ?? null,
    multiplierAst: multiplier?.ast ?? null,
    multiplierVariables: multiplier?.variables ?? [],
    attack: entry.attack === true,
    damage: entry.damage === true,
    heal: entry.heal === true,
    save: textOr(entry.save, null),
    saveDC: textOr(entry.saveDC, null),
    halfOnSave: textOr(entry.halfOnSave, null),
    damageType: textOr(entry.damageType, DAMAGE_TYPE),
    also: readAlso(entry.also, key, path, list),
    needsHit: entry.needsHit !== false,
    leastDice: readLeastDice(entry.leastDice, key, path, list),
    consumes,
    scaleDice,
    ast: arithmetic?.ast ?? null,
    variables: arithmetic?.variables ?? [],
  }
}

/**
 * What each roll uses up: a count on the row itself, or on a row of another list. Without that other
 * list, or a column that picks its row, the roll is unusable.
 */
function readConsumes(
  written: unknown,
  roll: string,
  rollPath: readonly (string | number)[],
  { columns, reporter }: ListContext,
  allColumns: WrittenColumns,
): ConsumesRule | null | 'unusable' {
  // Only a missing member means that nothing is used up. A written null goes on as an empty rule
  // and is reported for its missing column.
  if (written === undefined) return null
  const path = [...rollPath, 'consumes']
  const rule: Raw = isRecord(written) ? written : {}
  const from = isRecord(rule.from) ? rule.from : null
  const source = from && typeof from.list === 'string' ? from.list : ''
  const sourceColumns = allColumns.get(source)
  // Has to come before the column check: without the source list there are no columns to look in,
  // and the same mistake would be reported a second time.
  if (from && !sourceColumns) {
    reporter.error(
      [...path, 'from', 'list'],
      `roll "${roll}" consumes from list "${named(from.list)}", which this pack doesn't define`,
    )
    return 'unusable'
  }

  const { column } = rule
  // Another list is judged by its types as written, since it may not be compiled yet. Without one,
  // the column must be a compiled number column of the roll's own list.
  const isCount = sourceColumns
    ? typeof column === 'string' && sourceColumns.get(column) === 'number'
    : isColumn(columns, column, 'number')
  if (typeof column !== 'string' || !isCount) {
    const place = from ? ` on list "${source}"` : ''
    reporter.error(
      path,
      `roll "${roll}" consumes "${named(column)}", which must be a number column (a count like ammo)${place}`,
    )
    return null
  }
  // `when` is looked up on the roll's own row, even if the count is taken from another list.
  const when = isColumn(columns, rule.when, 'boolean') ? rule.when : null
  if (isGiven(rule.when) && when === null) {
    reporter.error([...path, 'when'], `roll "${roll}": consumes.when must be a boolean column`)
    return null
  }

  const where = isRecord(from?.where) ? columnConditions(from.where) : null
  // Conditions are checked against the source list, not the roll's own. Every missing column gets
  // its own problem before the roll is given up below.
  const unknown = where?.filter((condition) => !sourceColumns?.has(condition.column)) ?? []
  for (const { column: missing } of unknown) {
    reporter.error(
      [...path, 'from', 'where', missing],
      `roll "${roll}": list "${source}" has no column "${missing}"`,
    )
  }
  if (unknown.length > 0) return 'unusable'
  // Rounding comes before the lower bound, so 0.5 becomes 0 and then 1. Each use thus takes a
  // whole number of at least 1.
  return {
    column,
    amount: Math.max(1, Math.floor(numberOr(rule.amount, 1))),
    when,
    from: from && { list: source, where },
  }
}
