// Turns a stored character into its sheet. Every number is worked out anew from the pack, in an order
// that decides what each formula can see.
import { isRecord, keyed, own } from '../records.ts'
import { NUMERIC_FIELD_TYPES } from '../terms.ts'
import type {
  FormulaNode,
  HitDie,
  Pack,
  PackList,
  Scope,
  Sheet,
  SheetProblem,
  SheetRow,
  SheetRowRoll,
} from '../types.ts'
import { resolveFeatures } from './features.ts'
import { numberFrom } from './formula-value.ts'
import { resolveAttributes, resolveFields, skillScope } from './inputs.ts'
import { compileListRoll } from './list-roll-text.ts'
import { levelOffer } from './next-level.ts'
import { readNumber, roundDown } from './numbers.ts'
import { riderAvailable } from './riders.ts'
import { rowScope } from './row-scope.ts'
import { type RowValues, resolveRows } from './rows.ts'
import { resolveDerived, resolveResources, resolveSkills } from './stats.ts'
import { readStored, recordOrNone, type Stored } from './stored.ts'
import { textOf } from './text.ts'
import { listTotals } from './totals.ts'

/** Takes any character, cleaned or not, and never fails because of a formula. */
export function resolveCharacter(pack: Pack, character: unknown): Sheet {
  const stored = readStored(character)
  const scope: Scope = keyed<unknown>()
  const problems = versionDrift(pack, stored)

  const fields = resolveFields(pack, stored, scope)
  const attributes = resolveAttributes(pack, stored, scope, problems)

  const skillNames = skillScope(pack, stored)
  const poolNames = keyed<unknown>()
  scope.skills = skillNames
  scope.resources = poolNames
  const storedPools = new Map<string, number>()
  for (const { key } of pack.resources) {
    const value = readNumber(own(recordOrNone(own(stored.resources, key)), 'value'), 0)
    storedPools.set(key, value)
    scope[key] = value
  }

  const rowsOf = new Map(pack.lists.map((list) => [list, resolveRows(pack, list, stored)]))
  for (const [list, rows] of rowsOf) {
    if (list.provides.length > 0) addTotals(scope, list.key, listTotals(list, rows))
  }

  const derived = resolveDerived(pack, scope, problems)
  const skills = resolveSkills(pack, scope, skillNames, problems)
  const resources = resolveResources(pack, scope, poolNames, storedPools, problems)

  const values: Sheet['values'] = keyed()
  for (const { key, value } of attributes) values[key] = value
  for (const { key, type, value } of fields) {
    if (!NUMERIC_FIELD_TYPES.includes(type)) continue
    if (typeof value === 'number' || typeof value === 'boolean') values[key] = value
  }
  for (const { key, value } of derived) values[key] = value
  for (const { key, value } of resources) values[key] = value

  return {
    systemId: pack.id,
    systemVersion: pack.version,
    name: textOf(stored.name) || 'Unnamed',
    leveling: levelOffer(pack, stored, scope),
    hitDie: hitDieOf(pack, scope),
    features: resolveFeatures(pack, fields),
    riders: pack.riders.map((rider) => ({
      key: rider.key,
      name: rider.name,
      description: rider.description,
      lists: rider.lists,
      clearsAfter: rider.clearsAfter,
      available: riderAvailable(rider, scope),
    })),
    fields,
    attributes,
    derived,
    resources,
    skills,
    values,
    lists: [...rowsOf].map(([list, rows]) => ({
      key: list.key,
      name: list.name,
      rows: rows.map((row) => withRolls(list, row, scope)),
    })),
    scope,
    problems,
  }
}

function hitDieOf({ rests }: Pack, scope: Scope): HitDie | null {
  if (!rests?.hitDice) return null
  const { die, bonus, minimum } = rests.hitDice
  const whole = (node: FormulaNode) => roundDown(numberFrom(node, 0, scope))
  return { sides: whole(die), bonus: whole(bonus), minimum }
}

function versionDrift(pack: Pack, { systemId, systemVersion }: Stored): SheetProblem[] {
  const id = textOf(systemId)
  if (id !== '' && id !== pack.id) {
    const message = `this character was built for system "${id}" but is being read with "${pack.id}"`
    return [{ severity: 'error', key: null, message }]
  }
  const version = textOf(systemVersion)
  if (version === '' || version === pack.version) return []
  const sameMajor = version.split('.', 1)[0] === pack.version.split('.', 1)[0]
  return [
    {
      severity: sameMajor ? 'info' : 'warning',
      key: null,
      message: `character was built against ${pack.id} v${version}; the loaded pack is v${pack.version}`,
    },
  ]
}

/**
 * A list's key may be one the character uses itself ("skills", or a field of the same name). What stands
 * there stays: overwriting it would break every formula that reads it.
 */
function addTotals(scope: Scope, listKey: string, totals: Scope): void {
  const standing = own(scope, listKey)
  if (standing === undefined) scope[listKey] = totals
  if (!isRecord(standing)) return
  for (const [name, total] of Object.entries(totals)) {
    if (!Object.hasOwn(standing, name)) standing[name] = total
  }
}

/** Only the player's own sheet shows the rolls, so they wait until somebody reads them. */
function withRolls(list: PackList, row: RowValues, character: Scope): SheetRow {
  let rolls: SheetRowRoll[] | undefined
  return {
    ...row,
    get rolls() {
      rolls ??= rowRolls(list, row, character)
      return rolls
    },
  }
}

/** The notations a row's buttons show: no mode, no rider, a spell at its own level. */
function rowRolls(list: PackList, row: RowValues, character: Scope): SheetRowRoll[] {
  const names = rowScope(list, row.values, character)
  return list.rolls.map((roll) => {
    const built = compileListRoll({
      list,
      roll,
      values: row.values,
      tags: row.tags,
      character,
      row: names,
      swaps: null,
      riders: [],
    })
    return 'error' in built
      ? { key: roll.key, name: roll.name, notation: null, error: built.error }
      : { key: roll.key, name: roll.name, notation: built.notation, error: null }
  })
}
