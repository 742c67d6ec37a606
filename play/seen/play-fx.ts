import { randomBytes } from 'node:crypto'
import type { FxKind } from '../../protocol/index.ts'
import { forViewer, variantFor } from '../combat/animations.ts'
import type { Core } from '../core.ts'
import { heightOf } from '../map/height.ts'
import { sceneryOf, tokensShown } from '../map/sight.ts'
import { combatantFinder } from '../tables/combatants.ts'
import type { Room, Seat } from '../tables/room.ts'
import { mapOptsFor } from './senses.ts'

/** Shows an animation on everybody's map, at those of its ends that stand on it. */
export function playFx(
  core: Pick<Core, 'io' | 'packFor' | 'rulesFor'>,
  room: Room,
  actor: Seat,
  kind: FxKind,
  targetId: string | null,
): void {
  const from = room.tokens.find(({ seatId }) => seatId === actor.id)
  if (!from) return
  const combatantOf = combatantFinder(room)
  const to = targetId ? room.tokens.find((token) => combatantOf(token)?.id === targetId) : undefined
  const effect = {
    id: randomBytes(6).toString('hex'),
    kind,
    variant: variantFor(kind),
    at: Date.now(),
  }
  const ends = to ? [from, to] : [from]
  const scenery = sceneryOf(room, heightOf(room.id, room))
  const shownTo = tokensShown(scenery, room.tokens, ends, mapOptsFor(core, room, combatantOf))
  for (const seat of room.seats.values()) {
    if (!seat.socketId) continue
    const visible = seat.isGM ? 'all' : new Set(shownTo(seat.id).map(({ id }) => id))
    core.io.to(seat.socketId).emit('fx', forViewer(effect, from, to ?? null, visible))
  }
}
