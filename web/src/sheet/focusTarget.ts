// Which tab of a sheet holds the row or feature that a link in the chat leads to.
import { isRecord } from '../../../engine/records.ts'
import type { FocusTarget } from './types.ts'

/** Whether the target shows anywhere in there. Strictly, a section that shows only some rows doesn't count. */
export function showsTarget(tree: unknown, target: FocusTarget, strict: boolean): boolean {
  if (Array.isArray(tree)) return tree.some((each) => showsTarget(each, target, strict))
  if (!isRecord(tree)) return false
  const { type, list, set, only } = tree
  const holds =
    target.kind === 'row'
      ? type === 'list' && list === target.list
      : type === 'features' && set === target.set
  if (holds && !(strict && only)) return true
  return Object.values(tree).some((each) => showsTarget(each, target, strict))
}

/** The tab to turn to; the open one wherever it will do. */
export function tabWithTarget(tabs: unknown[], open: number, target: FocusTarget): number {
  for (const strict of [true, false]) {
    if (showsTarget(tabs[open], target, strict)) return open
    const found = tabs.findIndex((tab) => showsTarget(tab, target, strict))
    if (found >= 0) return found
  }
  return open
}
