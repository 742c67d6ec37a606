// Riders: switches on the sheet that change the next roll of certain lists.
import { shown } from '../terms.ts'
import type { Formula, Keyed, PackList, PathStep, Rider, RiderEffect } from '../types.ts'
import { checkEntryKey, isRecord, keyed, readList, suggest } from './checks.ts'
import { isGiven } from './columns.ts'
import { named, readFormula } from './formulas.ts'
import { listRowVariables } from './lists.ts'
import type { Reporter } from './problems.ts'
import { type RowNames, rowNamesOver } from './row-names.ts'
import { textOr } from './stats.ts'

type Raw = Record<string, unknown>
type Path = readonly PathStep[]
/** Reads one formula of a rider. */
type Read = (written: unknown, path: Path) => Formula | null

/**
 * Both bounds are allowed: 2 and 1000 pass, 1 and 1001 are reported.
 */
const LEAST_SIDES = 2
const MOST_SIDES = 1000

/**
 * Reads shapes and formulas only. Whether the names in them exist is left to checkRiders, which
 * runs once the pack's values are known. A rider that names an unknown list is reported and kept;
 * one that fails checkEntryKey is dropped.
 */
export function readRiders(raw: Raw, reporter: Reporter, lists: readonly PackList[]): Rider[] {
  // Typed as unknown because a rider's lists come straight from the pack and may hold something
  // other than text, which then just isn't found.
  const listKeys = new Set<unknown>(lists.map(({ key }) => key))
  const riders: Rider[] = []
  for (const [at, entry] of readList(raw, reporter, 'riders').entries()) {
    if (!checkEntryKey(entry, reporter, 'riders', at)) continue
    const { key } = entry
    const path = ['riders', at]
    const works: unknown[] = Array.isArray(entry.lists) ? entry.lists : []
    for (const list of works) {
      if (listKeys.has(list)) continue
      reporter.error(
        [...path, 'lists'],
        `rider "${key}" works with list "${named(list)}", which this pack doesn't define`,
      )
    }
    // Binds this rider's label and the reporter, so readEffects and readAddedDice only have to
    // pass what is written and its place.
    const read: Read = (written, place) =>
      readFormula(written, { reporter, path: place, label: `rider "${key}"`, caret: true })
    // A member left out gives null without a report; one that is written, even as null, goes to
    // readFormula.
    const readMember = (member: string) =>
      entry[member] === undefined ? null : read(entry[member], [...path, member])
    const effects = readEffects(entry.effects, key, path, read, reporter)
    riders.push({
      at,
      key,
      name: textOr(entry.name, key),
      description: textOr(entry.description, ''),
      lists: works,
      available: readMember('available'),
      appliesIf: readMember('appliesIf'),
      clearsAfter: textOr(entry.clearsAfter, 'damage'),
      effects,
    })
  }
  return riders
}

/**
 * An effect without a filled rolls list is reported and skipped. The others keep their index in
 * the written list as at: if effect 0 is skipped, the next one still has at 1, so checkRiders can
 * point at the right place.
 */
function readEffects(
  written: unknown,
  rider: string,
  riderPath: Path,
  read: Read,
  reporter: Reporter,
): RiderEffect[] {
  if (!Array.isArray(written)) return []
  const effects: RiderEffect[] = []
  for (const [at, effect] of written.entries()) {
    const path = [...riderPath, 'effects', at]
    if (!isRecord(effect) || !Array.isArray(effect.rolls) || effect.rolls.length === 0) {
      reporter.error(
        path,
        `rider "${rider}" effect ${at} needs "rolls": which roll keys it changes`,
      )
      continue
    }
    const set = keyed<Formula>()
    for (const [name, value] of Object.entries(isRecord(effect.set) ? effect.set : {})) {
      const formula = read(value, [...path, 'set', name])
      // A formula that couldn't be read is left out instead of stored as null, so namesIn and
      // checkSetNames find a formula under every name.
      if (formula) set[name] = formula
    }
    effects.push({
      at,
      rolls: [...effect.rolls],
      set,
      addDice: readAddedDice(effect.addDice, rider, [...path, 'addDice'], read, reporter),
      add: effect.add === undefined ? null : read(effect.add, [...path, 'add']),
      damageType: effect.damageType ?? null,
    })
  }
  return effects
}

/**
 * Gives null when nothing is written or when either part can't be used. The count is read before
 * the sides are tested, so faults in both are reported together.
 */
function readAddedDice(
  written: unknown,
  rider: string,
  path: Path,
  read: Read,
  reporter: Reporter,
): RiderEffect['addDice'] {
  if (!isGiven(written)) return null
  const { count = 1, sides: writtenSides }: Raw = isRecord(written) ? written : {}
  const countFormula = read(count, [...path, 'count'])
  // Sides may be written as text: "6" becomes 6, while "x" becomes NaN and "6.5" becomes 6.5,
  // which the whole-number test below refuses.
  const sides = typeof writtenSides === 'string' ? Number(writtenSides) : writtenSides
  if (
    typeof sides !== 'number' ||
    !Number.isInteger(sides) ||
    sides < LEAST_SIDES ||
    sides > MOST_SIDES
  ) {
    reporter.error(
      [...path, 'sides'],
      `rider "${rider}": addDice needs whole-number "sides" (like 6)`,
    )
    return null
  }
  return countFormula && { count: countFormula, sides }
}

/** Checks what the riders name, once every value of the pack is known. */
export function checkRiders(
  riders: readonly Rider[],
  lists: readonly PackList[],
  known: ReadonlySet<string>,
  reporter: Reporter,
): void {
  const rowsOf = new Map<unknown, ReadonlySet<string>>(
    lists.map((list) => [list.key, new Set(listRowVariables(list))]),
  )
  const rollsOf = new Map<unknown, string[]>(
    lists.map(({ key, rolls }) => [key, rolls.map((roll) => roll.key)]),
  )
  // One object serves all riders. Its rows must be replaced for each rider before check or
  // checkSetNames runs, or names would be judged by the previous rider's lists.
  const readable = rowNamesOver(known)
  for (const rider of riders) {
    const { at, key, lists: works, available, appliesIf, effects } = rider
    // Each name is looked for in all of the rider's lists.
    const steps = namesIn(rider) * works.length
    // The cost is claimed before the work is done, and a refusal skips all checks of this rider.
    // Nine names over two lists ask for 18 steps.
    if (!reporter.spend(steps, ['riders', at, 'lists'], `rider "${key}"`)) continue
    // flatMap flattens arrays but not sets, so this gives one set for each known list. An unknown
    // list adds nothing; readRiders has already reported it.
    readable.rows = works.flatMap((list) => rowsOf.get(list) ?? [])
    const rolls = new Set(works.flatMap((list) => rollsOf.get(list) ?? []))
    // Reports each unknown name of a formula separately. A formula that is null or undefined
    // passes without a word.
    const check = (formula: Formula | null | undefined, path: Path) => {
      for (const name of formula?.variables ?? []) {
        if (readable.has(name)) continue
        reporter.error(
          path,
          `rider "${key}" refers to "${name}", which is neither a pack value nor a row value`,
          suggest(name, readable, reporter),
        )
      }
    }
    check(available, ['riders', at, 'available'])
    check(appliesIf, ['riders', at, 'appliesIf'])
    for (const effect of effects) {
      const path = ['riders', at, 'effects', effect.at]
      // With an unknown list among them, a roll that seems to be missing might belong to that
      // list, so no warning is given.
      if (works.every((list) => rollsOf.has(list))) {
        warnOfUnknownRolls(effect.rolls, rolls, key, [...path, 'rolls'], reporter)
      }
      checkSetNames(effect.set, key, [...path, 'set'], readable, check, reporter)
      check(effect.addDice?.count, [...path, 'addDice'])
      check(effect.add, [...path, 'add'])
    }
  }
}

/** An effect on a roll that none of the rider's lists has would never do anything. */
function warnOfUnknownRolls(
  named: readonly unknown[],
  rolls: ReadonlySet<string>,
  rider: string,
  path: Path,
  reporter: Reporter,
): void {
  for (const [at, roll] of named.entries()) {
    const name = shown(roll)
    if (rolls.has(name)) continue
    reporter.warn(
      [...path, at],
      `rider "${rider}" changes roll "${name}", which none of its lists has`,
      suggest(name, rolls, reporter),
    )
  }
}

/** How many names the rider reads or sets. */
function namesIn({ available, appliesIf, effects }: Rider): number {
  // The 1 charges for the formula itself, even a null one. For example, no available (1),
  // appliesIf "light && level > 1" (3), one roll (1), a count of "1" (1), an add of "2" (1) and a
  // set to "str * 2" (2) make 9.
  const namesOf = (formula: Formula | null | undefined) => 1 + (formula?.variables.length ?? 0)
  let names = namesOf(available) + namesOf(appliesIf)
  for (const { rolls, set, addDice, add } of effects) {
    names += rolls.length + namesOf(addDice?.count) + namesOf(add)
    for (const formula of Object.values(set)) names += namesOf(formula)
  }
  return names
}

/**
 * A pack-wide value may be read by the formula but not set, hence isRowName here and has in check.
 * The formula is checked even when its target is refused, so both faults show at once.
 */
function checkSetNames(
  set: Keyed<Formula>,
  rider: string,
  path: Path,
  readable: RowNames,
  check: (formula: Formula, path: Path) => void,
  reporter: Reporter,
): void {
  for (const [name, formula] of Object.entries(set)) {
    if (!readable.isRowName(name)) {
      reporter.error(
        [...path, name],
        `rider "${rider}" sets "${name}", which isn't a row value of its lists`,
        'a rider can only replace a column or rowDerived value',
      )
    }
    check(formula, [...path, name])
  }
}
