// What the rows of a list give the whole character: the armour worn, the weight carried.
import { checkColumnValue, PROVIDE_COMBINES, shown } from '../terms.ts'
import type { ColumnCondition, ColumnType, Combine, PathStep, Provide } from '../types.ts'
import { isRecord, numberOr } from './checks.ts'
import { columnConditions, isColumn, isReadableName, type ListContext } from './columns.ts'
import { textOr } from './stats.ts'

export function readTotals(written: unknown, list: ListContext): Provide[] {
  if (!Array.isArray(written)) return []
  const totals: Provide[] = []
  for (const [at, entry] of written.entries()) {
    const total = readTotal(entry, at, list)
    if (total) totals.push(total)
  }
  return totals
}

function readTotal(entry: unknown, at: number, list: ListContext): Provide | null {
  const { reporter, columns } = list
  const path = [...list.path, 'provides', at]
  if (!isRecord(entry) || !isReadableName(entry.name)) {
    reporter.error(path, `provides ${at} of list "${list.key}" needs a usable "name"`)
    return null
  }
  const { name, combine = 'sum', column, when, multiplyBy } = entry
  if (!isCombine(combine)) {
    reporter.error(
      [...path, 'combine'],
      `provides "${name}" combines by "${shown(combine)}"`,
      `use one of: ${PROVIDE_COMBINES.join(', ')}`,
    )
    return null
  }
  const where = readWhere(entry.where, name, [...path, 'where'], list)
  if (where === 'faulty') return null

  const is = readWantedTexts(entry.is)
  const references: [string, unknown, ColumnType[]][] = [
    ['column', column, ['number', 'boolean']],
    ['when', when, is ? ['select', 'text'] : ['boolean']],
    ['multiplyBy', multiplyBy, ['number']],
  ]
  for (const [member, key, types] of references) {
    if (key === undefined || isColumn(columns, key, ...types)) continue
    reporter.error(
      [...path, member],
      `provides "${name}": "${member}" must name a ${types.join(' or ')} column of list "${list.key}"`,
    )
    return null
  }
  return {
    at,
    name,
    column: textOr(column, null),
    value: numberOr(entry.value, 1),
    combine,
    when: textOr(when, null),
    is,
    multiplyBy: textOr(multiplyBy, null),
    where,
    tagBonus: textOr(entry.tagBonus, null),
    ref: textOr(entry.ref, null),
    default: numberOr(entry.default, 0),
  }
}

/** Which rows count at all. A value that its column can never hold would silently leave out every row. */
function readWhere(
  written: unknown,
  total: string,
  path: readonly PathStep[],
  { key, columns, attributeKeys, reporter }: ListContext,
): ColumnCondition[] | null | 'faulty' {
  if (written === undefined) return null
  if (!isRecord(written)) {
    reporter.error(path, `provides "${total}": "where" must be an object of column: value`)
    return 'faulty'
  }
  const conditions = columnConditions(written)
  for (const { column: columnKey, values } of conditions) {
    const column = columns.get(columnKey)
    if (!column) {
      reporter.error(
        [...path, columnKey],
        `provides "${total}": list "${key}" has no column "${columnKey}"`,
      )
      return 'faulty'
    }
    for (const value of values) {
      const fault = checkColumnValue(column, value, attributeKeys)
      if (fault === null) continue
      reporter.error([...path, columnKey], `provides "${total}" where ${columnKey}: ${fault}`)
      return 'faulty'
    }
  }
  return conditions
}

/** One value or several, as texts. */
function readWantedTexts(is: unknown): string[] | null {
  if (is === undefined) return null
  return Array.isArray(is) ? is.map(shown) : [shown(is)]
}

function isCombine(combine: unknown): combine is Combine {
  return PROVIDE_COMBINES.some((known) => known === combine)
}
