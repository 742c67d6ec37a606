// Every change at the table arrives as a whole new room. What didn't change in it stays the value it was, so that
// one moved token redraws one token.
import type { RoomView } from '../../../protocol/index.ts'
import type { TableState } from '../table/types.ts'

/** Makes a selector of the room that remembers what it gave out last. */
export function keepRoom(): (state: Pick<TableState, 'room'>) => RoomView | null {
  let seen: RoomView | null = null
  let kept: RoomView | null = null
  return ({ room }) => {
    if (room !== seen) {
      kept = kept && room ? withKept(kept, room) : room
      seen = room
    }
    return kept
  }
}

function withKept(old: RoomView, next: RoomView): RoomView {
  return {
    ...next,
    map: keep(old.map, next.map),
    grid: keep(old.grid, next.grid),
    fog: keep(old.fog, next.fog),
    tokens: keepList(old.tokens, next.tokens),
    walls: keepList(old.walls, next.walls),
    stairs: keepList(old.stairs, next.stairs),
    mySizes: keep(old.mySizes, next.mySizes),
  }
}

function keep<T>(old: T, next: T): T {
  return JSON.stringify(old) === JSON.stringify(next) ? old : next
}

export function keepList<T extends { id: string }>(old: T[], next: T[]): T[] {
  const known = new Map(old.map((item) => [item.id, item]))
  const kept = next.map((item) => keep(known.get(item.id) ?? item, item))
  const same = kept.length === old.length && kept.every((item, i) => item === old[i])
  return same ? old : kept
}
