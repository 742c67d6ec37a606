// The roll of a list row: a weapon's attack, a spell's damage. Builds the notation; never rolls.
import { own } from '../records.ts'
import type {
  BuiltListRoll,
  Consume,
  ConsumesRule,
  ListRoll,
  Pack,
  RollRefusal,
  RollSave,
  Sheet,
  SheetRow,
} from '../types.ts'
import { compileListRoll } from './list-roll-text.ts'
import { numberOr } from './numbers.ts'
import { riderAvailable } from './riders.ts'
import { findMode } from './roll-mode.ts'
import { rowScope } from './row-scope.ts'
import { meetsAll } from './rows.ts'
import { textOf } from './text.ts'

/** How a pack writes that a row has none, where a column must hold something. */
const NONE = '—'

export function buildListRoll(
  pack: Pack,
  sheet: Sheet,
  listKey: string,
  rowIndex: number,
  rollKey: string,
  modeKey?: string | null,
  riderKeys: readonly string[] = [],
  extras: { castLevel?: number } = {},
): BuiltListRoll | RollRefusal {
  const list = pack.lists.find((one) => one.key === listKey)
  if (!list) return { error: `no list called "${textOf(listKey)}"` }
  const row = sheetRows(sheet, listKey).find((one) => one.index === rowIndex)
  if (!row) return { error: `list "${listKey}" has no row ${textOf(rowIndex)}` }
  const roll = list.rolls.find((one) => one.key === rollKey)
  if (!roll) return { error: `list "${listKey}" has no roll called "${textOf(rollKey)}"` }

  const found = roll.usesModes ? findMode(pack, modeKey) : { mode: null }
  if ('error' in found) return found

  const { values, tags } = row
  const built = compileListRoll({
    list,
    roll,
    values,
    tags,
    character: sheet.scope,
    row: rowScope(list, values, sheet.scope, extras.castLevel),
    swaps: found.mode?.swap ?? null,
    riders: pack.riders.filter(
      (rider) =>
        riderKeys.includes(rider.key) &&
        rider.lists.includes(listKey) &&
        riderAvailable(rider, sheet.scope),
    ),
  })
  if ('error' in built) return built

  const damageType = values[roll.damageType] || values.damageType
  return {
    ...built,
    template: roll.name,
    mode: found.mode?.name ?? null,
    consume: consumeFor(sheet, listKey, row, roll.consumes),
    kind: { attack: roll.attack, damage: roll.damage, heal: roll.heal },
    save: saveFor(sheet, row, roll),
    damageType: typeof damageType === 'string' && damageType !== NONE ? damageType : null,
  }
}

/** What the roll uses up. Too little of it is for the caller to refuse. */
function consumeFor(
  sheet: Sheet,
  listKey: string,
  rolled: SheetRow,
  rule: ConsumesRule | null,
): Consume | null {
  if (!rule || (rule.when !== null && rolled.values[rule.when] !== true)) return null
  const { column, amount, from } = rule
  const row = from
    ? sheetRows(sheet, from.list).find((one) => meetsAll(one.values, from.where))
    : rolled
  return {
    list: from?.list ?? listKey,
    row: row?.index ?? -1,
    column,
    amount,
    have: row ? numberOr(row.values[column], 0) : 0,
  }
}

function saveFor(sheet: Sheet, { values }: SheetRow, roll: ListRoll): RollSave | null {
  const ability = roll.save === null ? '' : textOf(values[roll.save])
  if (ability === '' || ability === NONE) return null
  return {
    ability,
    dc: numberOr(roll.saveDC === null ? null : own(sheet.values, roll.saveDC), 10),
    half: roll.halfOnSave !== null && values[roll.halfOnSave] === true,
  }
}

function sheetRows(sheet: Sheet, listKey: string): readonly SheetRow[] {
  return sheet.lists.find((list) => list.key === listKey)?.rows ?? []
}
