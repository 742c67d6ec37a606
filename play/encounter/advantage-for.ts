import type { Pack } from '../../engine/types.ts'
import { isRecord } from '../../ground/input/read.ts'
import { type Circumstances, certainFailure, explain, modeFor } from '../combat/advantage.ts'
import type { Advantage } from '../combat/types.ts'
import type { Encounters } from '../core.ts'
import type { Combatant, Room, Seat } from '../tables/room.ts'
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
  const { situations } = pack.combat ?? {}
  return modeFor({
    ...rulesOf(core, room, pack),
    roll,
    self: combatantOfSeat(room, seat.id)?.effects ?? [],
    against: effectsOn(core, room, target),
    facts,
    situations: isRecord(situations) ? situations : {},
  })
}

export interface ForcedRoll {
  /** Dice that take the place of others. */
  swap: Record<string, string>
  /** As much of the reasons as everybody may know. */
  why: string | null
  /** Only where it fails whatever the dice show. */
  failure: { why: string | null } | null
}

/** How somebody makes a roll that the fight asks of them, such as a save: as they would from their own sheet. */
export function forcedRoll(
  core: EncounterCore,
  room: Room,
  who: Combatant,
  kinds: readonly string[],
): ForcedRoll {
  const pack = packOf(core, room)
  if (!pack) return { swap: {}, why: null, failure: null }
  const self = effectsOn(core, room, who)
  const advantage = modeFor({ ...rulesOf(core, room, pack), roll: { kinds }, self })
  const failure = certainFailure(advantage)
  const mode = pack.rollModes.find(({ key }) => key === advantage.mode)
  // A game system may know advantage without having dice for it.
  if (advantage.mode && !mode) return { swap: {}, why: null, failure }
  return { swap: mode?.swap ?? {}, why: explain(advantage), failure }
}

function rulesOf(
  core: EncounterCore,
  room: Room,
  pack: Pack,
): Pick<Circumstances, 'look' | 'stacking'> {
  return {
    look: (ref) =>
      effectEntry(core, room, { kind: 'condition', ref }) ??
      effectEntry(core, room, { kind: 'effect', ref }),
    stacking: pack.combat?.stacking === 'count' ? 'count' : 'cancel',
  }
}

function effectsOn(core: EncounterCore, room: Room, who: Combatant | undefined) {
  const known = new Set(who && visibleEffects(core, room, who, false))
  return (who?.effects ?? []).map((effect) => ({ ...effect, hidden: !known.has(effect) }))
}
