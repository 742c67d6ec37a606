import { trimmed } from '../../ground/input/read.ts'
import { type Answer, MAX_REACTION_NOTE, refuse } from '../../protocol/index.ts'
import type { Room, Seat } from '../tables/room.ts'
import { NO_CHARACTER } from '../tables/seats.ts'
import { changed } from './changed.ts'
import { selfCombatant } from './roster.ts'
import { combatantById, combatantOfSeat, type EncounterCore, packOf } from './tracker.ts'

export function useReaction(
  core: EncounterCore,
  room: Room,
  seat: Seat,
  { note }: { note?: unknown },
): Answer {
  const reaction = core.rulesFor(packOf(core, room))?.reaction
  if (!reaction) return refuse('This game doesn’t use reactions.')
  const self = selfCombatant(core, room, seat)
  if (!self) return NO_CHARACTER
  if (self.reactionUsed) return refuse(`You have already used your ${reaction.name} this round.`)
  self.reactionUsed = true
  const what = typeof note === 'string' ? trimmed(note, MAX_REACTION_NOTE) : ''
  const used = `${self.name} uses their ${reaction.name}`
  core.broadcast(room, { type: 'system', text: what ? `${used}: ${what}` : `${used}.` })
  changed(core, room)
  return { ok: true }
}

/** One's own, unless a GM names somebody else. */
export function clearReaction(
  core: EncounterCore,
  room: Room,
  seat: Seat,
  { combatantId }: { combatantId?: unknown },
): Answer {
  const target = combatantId ? combatantById(room, combatantId) : combatantOfSeat(room, seat.id)
  if (!target) return refuse('Nobody there.')
  const own = target.kind === 'pc' && target.seatId === seat.id
  if (!seat.isGM && !own) {
    return refuse('Only the GM can give someone else their reaction back.')
  }
  target.reactionUsed = false
  changed(core, room)
  return { ok: true }
}
