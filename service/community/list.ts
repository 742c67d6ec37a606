import type { BoardKey, RequestStatus, ThreadSort } from '../../protocol/index.ts'
import type { Thread } from './records.ts'

export interface Listing {
  /** All boards without one. */
  board?: BoardKey
  sort?: ThreadSort
  /** Whoever asks may see what is hidden. */
  staff?: boolean
  status?: RequestStatus | null
  /** Archived threads instead of the others. */
  archived?: boolean
}

export function listed(
  threads: Iterable<Thread>,
  { board, sort = 'recent', staff = false, status = null, archived = false }: Listing,
): Thread[] {
  return Array.from(threads)
    .filter(
      (thread) =>
        (!board || thread.board === board) &&
        (staff || !thread.hidden) &&
        thread.archived === archived &&
        (!status || thread.request?.status === status),
    )
    .sort((one, other) => Number(other.pinned) - Number(one.pinned) || ORDER[sort](one, other))
}

const votes = ({ request }: Thread) => request?.votes.length ?? 0

/** ISO times sort as text. */
const newerFirst = (one: string, other: string) => (one < other ? 1 : one > other ? -1 : 0)

const byActivity = (one: Thread, other: Thread) => newerFirst(one.lastAt, other.lastAt)

const ORDER: Record<ThreadSort, (one: Thread, other: Thread) => number> = {
  recent: byActivity,
  new: (one, other) => newerFirst(one.createdAt, other.createdAt),
  top: (one, other) => votes(other) - votes(one) || byActivity(one, other),
}

/** The threads for which there is no room: the quietest of those that aren't pinned. */
export function crowdedOut(threads: ReadonlyMap<string, Thread>, room: number): Thread[] {
  if (threads.size <= room) return []
  const others = Array.from(threads.values()).filter(({ pinned }) => !pinned)
  const left = Math.max(0, room - (threads.size - others.length))
  return others.sort(byActivity).slice(left)
}
