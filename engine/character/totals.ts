// What the rows of a list add up to for the whole character: the armour worn, the weight carried.
import { keyed, own } from '../records.ts'
import type { Keyed, PackList, Provide } from '../types.ts'
import { numberOr, readNumber } from './numbers.ts'
import { meetsAll, type RowValues } from './rows.ts'
import { textOf } from './text.ts'

export function listTotals(list: PackList, rows: readonly RowValues[]): Keyed<number> {
  const totals = keyed<number>()
  for (const provide of list.provides) {
    totals[provide.name] = numberOr(total(provide, rows), provide.default)
  }
  return totals
}

function total(provide: Provide, allRows: readonly RowValues[]): number {
  const counting = allRows.filter(
    (row) => isSwitchedOn(provide, row.values) && meetsAll(row.values, provide.where),
  )
  if (provide.tagBonus !== null) {
    return tagBonuses(provide.tagBonus, counting) || provide.default
  }
  const amounts = counting
    .filter((row) => provide.ref === null || row.ref === provide.ref)
    .map((row) => amount(provide, row.values))
  return combine(provide, amounts)
}

function isSwitchedOn({ when, is }: Provide, values: Keyed<unknown>): boolean {
  if (when === null) return true
  const value = own(values, when)
  return is ? is.includes(textOf(value)) : value === true
}

function tagBonuses(target: string, rows: readonly RowValues[]): number {
  return rows
    .flatMap((row) => row.tags)
    .filter((tag) => tag.on && tag.bonusTarget === target)
    .reduce((sum, tag) => sum + tag.bonusAmount, 0)
}

function amount({ column, value, multiplyBy }: Provide, values: Keyed<unknown>): number {
  const each = column === null ? value : readNumber(own(values, column), 0)
  return multiplyBy === null ? each : each * readNumber(own(values, multiplyBy), 1)
}

function combine(provide: Provide, amounts: readonly number[]): number {
  switch (provide.combine) {
    case 'sum':
      return amounts.reduce((sum, one) => sum + one, 0) || provide.default
    case 'max':
      return amounts.length > 0 ? Math.max(...amounts) : provide.default
    case 'min':
      return amounts.length > 0 ? Math.min(...amounts) : provide.default
    case 'any':
      return amounts.some((one) => one !== 0) ? 1 : 0
    case 'count':
      return amounts.length
  }
}
