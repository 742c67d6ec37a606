import { isRecord } from '../../ground/input/read.ts'
import { modeFor } from '../combat/advantage.ts'
import type { Advantage } from '../combat/types.ts'
import type { Encounters } from '../core.ts'
import type { Room, Seat } from '../tables/room.ts'
import { combatantOfSeat, type EncounterCore, effectEntry, packOf } from './tracker.ts'
import { visibleEffects } from './views.ts'

/** What the effects on both sides and the map do to a roll. Only reads: asking puts nobody into the fight. */
export function advantageFor(
  core: EncounterCore,
  room: Room,
  seat: Seat,
  { roll, targetId, facts }: Parameters<Encounters['advantageFor']>[2],
): Advantage {
  const pack = packOf(core, room)
  if (!pack || !room.encounter) return { mode: null, because: [], cancelled: false }
  const target = room.encounter.combatants.find(({ id }) => id === targetId)
  const known = new Set(target && visibleEffects(core, room, target, false))
  const { stacking, situations } = pack.combat ?? {}
  return modeFor({
    roll,
    self: combatantOfSeat(room, seat.id)?.effects ?? [],
    against: (target?.effects ?? []).map((effect) => ({
      ...effect,
      hidden: !known.has(effect),
    })),
    look: (ref) =>
      effectEntry(core, room, { kind: 'condition', ref }) ??
      effectEntry(core, room, { kind: 'effect', ref }),
    stacking: stacking === 'count' ? 'count' : 'cancel',
    facts,
    situations: isRecord(situations) ? situations : {},
  })
}
