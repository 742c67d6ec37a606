// Characters in the making. They outlive the panel that shows them, so that whoever looks at the map meanwhile loses
// nothing; only cancelling or finishing ends one.
import { createStore, type StoreApi } from 'zustand/vanilla'
import { alsoUnsent } from '../ui/unsent.ts'
import type { BuilderDraft } from './draft.ts'

export interface Building {
  draft: BuilderDraft
  /** The place of the step that is open. */
  at: number
  /** Why the dice couldn't be rolled. */
  problem: string
  isRolling: boolean
}

const begun = new Map<string, StoreApi<Building>>()
alsoUnsent(() => begun.size > 0)

/** `id` says whose character it is. */
export const isBegun = (id: string): boolean => begun.has(id)

export function buildingOf(id: string, newDraft: () => BuilderDraft): StoreApi<Building> {
  const start = () => ({ draft: newDraft(), at: 0, problem: '', isRolling: false })
  const building = begun.get(id) ?? createStore<Building>(start)
  begun.set(id, building)
  return building
}

export const endBuilding = (id: string): void => void begun.delete(id)
