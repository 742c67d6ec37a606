import type { RollLine, Stamp } from '../../../protocol/index.ts'
import type { Entry, TableState } from '../table/types.ts'

export type OwnRoll = RollLine & Stamp

type Seen = Pick<TableState, 'log' | 'history'> & { me: { id: string } | null }

/**
 * The own seat's roll that came with this change of the table, if one did. What the history brings into the log is
 * old, and a clock couldn't tell: the page's may differ from the server's.
 */
export function arrivedRoll({ log, me }: Seen, before: Seen): OwnRoll | null {
  if (log === before.log) return null
  const isOwn = (entry: Entry): entry is OwnRoll => entry.type === 'roll' && entry.fromId === me?.id
  const newest = log.findLast(isOwn)
  const known = [...before.log, ...before.history].some(({ id }) => id === newest?.id)
  return newest && !known ? newest : null
}
