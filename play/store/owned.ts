import { listTables } from '../../ground/files/saved-tables.ts'
import type { TableId } from '../../protocol/index.ts'
import type { Core } from '../core.ts'

/** Every table that an account hosts, live or saved, each counted once. */
export function tablesOf(core: Pick<Core, 'rooms' | 'hostOf'>, accountId: string): Set<TableId> {
  const live = [...core.rooms.values()].filter((room) => core.hostOf(room)?.accountId === accountId)
  const saved = listTables().filter((table) => table.ownerAccountId === accountId)
  return new Set([...live, ...saved].map(({ id }) => id))
}
