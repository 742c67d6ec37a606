// Which tab of a sheet holds the row or feature that a link in the chat leads to.
import { isRecord } from '../../../engine/records.ts'
import type { SeatSheet } from '../../../protocol/index.ts'
import { isWanted } from './list/order.ts'
import type { FocusTarget } from './types.ts'

type Values = Readonly<Record<string, unknown>>

/** What the link leads to, as the sheet has it now. */
export function targetValues(sheet: SeatSheet | null, target: FocusTarget): Values | undefined {
  if (target.kind === 'row') {
    const list = sheet?.lists.find(({ key }) => key === target.list)
    return list?.rows.find(({ index }) => index === target.index)?.values
  }
  const set = sheet?.features.find(({ key }) => key === target.set)
  return set?.items.find(({ key }) => key === target.key)
}

/**
 * Whether the target shows anywhere in there. A section that shows only some rows or features doesn't count strictly,
 * nor where it leaves out the target's own `values`.
 */
export function showsTarget(
  tree: unknown,
  target: FocusTarget,
  strict: boolean,
  values?: Values | undefined,
): boolean {
  if (Array.isArray(tree)) return tree.some((each) => showsTarget(each, target, strict, values))
  if (!isRecord(tree)) return false
  const { type, list, set, only } = tree
  const holds =
    target.kind === 'row'
      ? type === 'list' && list === target.list
      : type === 'features' && set === target.set
  if (holds && (strict ? !only : !values || isWanted(only, values))) return true
  return Object.values(tree).some((each) => showsTarget(each, target, strict, values))
}

/** The tab to turn to; the open one wherever it will do. */
export function tabWithTarget(
  tabs: unknown[],
  open: number,
  target: FocusTarget,
  values?: Values | undefined,
): number {
  const ways: [strict: boolean, values: Values | undefined][] = [
    [true, undefined],
    [false, values],
    [false, undefined],
  ]
  for (const way of ways) {
    if (showsTarget(tabs[open], target, ...way)) return open
    const found = tabs.findIndex((tab) => showsTarget(tab, target, ...way))
    if (found >= 0) return found
  }
  return open
}
