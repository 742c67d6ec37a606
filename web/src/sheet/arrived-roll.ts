import type { RollLine, Stamp } from '../../../protocol/index.ts'
import type { Entry, KeptNotice, TableState } from '../table/types.ts'

export type OwnRoll = RollLine & Stamp

export type NoRoll = KeptNotice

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

/** Why there is no roll, where one was asked for and the table refuses it. */
export function arrivedRefusal(
  { log, ownRoll }: Pick<TableState, 'log' | 'ownRoll'>,
  before: Pick<TableState, 'log'>,
): NoRoll | null {
  const newest = log.at(-1)
  if (log === before.log || ownRoll !== 'on its way' || !newest) return null
  return 'isNotice' in newest ? newest : null
}
