import type { Core } from '../core.ts'
import { connectionsOf, type Room } from '../tables/room.ts'

const FULL = ['ENOSPC', 'EDQUOT']

/** Tells the GMs why their game isn't being saved; false when none of them is here. */
export function tellUnsaved(core: Pick<Core, 'io'>, room: Room, code: string): boolean {
  const gms = connectionsOf(room, { isGM: true })
  if (gms.length === 0) return false
  const why = FULL.includes(code)
    ? 'the server’s disk is full. Make room on it'
    : 'the server can’t write its file. See that it may write to its data folder'
  core.io.to(gms).emit('event', {
    type: 'system',
    text: `This game isn’t being saved: ${why}; saving is tried again every few seconds. Until it works, what happens here is lost when the server stops.`,
    at: Date.now(),
  })
  return true
}
