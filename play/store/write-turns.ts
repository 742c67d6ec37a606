// The order in which tables are written that are due at the same time. A large one takes a while, in which nobody else
// is heard: so each waits until those who spoke meanwhile are answered.
import { steadyNow } from '../../ground/clock.ts'
import type { Milliseconds } from '../../protocol/index.ts'
import { mapsOf, type Room } from '../tables/room.ts'

/** Answers what is called for a table that is due. */
export function writeInTurns(write: (room: Room) => void): (room: Room) => void {
  const due = new Map<Room, Milliseconds>()
  /** How long each took the last time. */
  const costs = new WeakMap<Room, Milliseconds>()
  let isWriting = false

  function writeNext(): void {
    const room = whoIsNext()
    isWriting = room !== null
    if (!room) return
    due.delete(room)
    const start = steadyNow()
    try {
      write(room)
    } finally {
      costs.set(room, steadyNow() - start)
      // In the first round the others are heard, and in the second they are answered.
      setImmediate(() => setImmediate(writeNext))
    }
  }

  /** A small table passes every large one that hasn't waited for seconds; equals follow each other. */
  function whoIsNext(): Room | null {
    const now = steadyNow()
    let [next, most]: [Room | null, number] = [null, 0]
    for (const [room, since] of due) {
      const claim = (now - since + 1) / Math.max(1, costs.get(room) ?? guess(room)) ** 2
      if (claim > most) [next, most] = [room, claim]
    }
    return next
  }

  return (room) => {
    due.set(room, steadyNow())
    if (!isWriting) writeNext()
  }
}

/** Things that are written in a millisecond, or so. */
const THINGS = 300

/** Of a table that wasn't written yet. Maps are what makes one large. */
function guess(room: Room): Milliseconds {
  const things = mapsOf(room).map(({ walls, lights, tokens }) => {
    return walls.length + lights.length + tokens.length
  })
  return things.reduce((sum, each) => sum + each, 0) / THINGS
}
