import { randomBytes } from 'node:crypto'
import type { EffectKind } from '../../protocol/index.ts'
import { forViewer, variantFor } from '../combat/animations.ts'
import type { Core } from '../core.ts'
import { heightOf } from '../map/height.ts'
import { sceneryOf, tokensShownTo } from '../map/sight.ts'
import { combatantFinder } from '../tables/combatants.ts'
import type { Room, Seat } from '../tables/room.ts'
import { mapOptsFor } from './senses.ts'

/** Shows an animation on everybody's map, to players only where their own tokens see its ends. */
export function playFx(
  core: Pick<Core, 'io' | 'packFor' | 'rulesFor'>,
  room: Room,
  actor: Seat,
  kind: EffectKind,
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
  const rules = mapOptsFor(core, room, combatantOf)
  for (const seat of room.seats.values()) {
    if (!seat.socketId) continue
    const ownEyes = { ...rules, party: new Set([seat.id]) }
    const visible = seat.isGM
      ? 'all'
      : new Set(tokensShownTo(seat.id, scenery, room.tokens, ends, ownEyes).map(({ id }) => id))
    core.io.to(seat.socketId).emit('fx', forViewer(effect, from, to ?? null, visible))
  }
}
