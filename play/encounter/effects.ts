// Conditions and other effects on a combatant. Anybody may put one on anybody, and the table sees whose it is.
import { number, text, trimmed, type Untrusted } from '../../ground/input/read.ts'
import {
  type Answer,
  MAX_EFFECT_NAME,
  MAX_EFFECT_NOTE,
  type Refusal,
  refuse,
  refused,
} from '../../protocol/index.ts'
import { newId } from '../combat/judge.ts'
import type { Combatant, CombatEffect, Room, Seat } from '../tables/room.ts'
import { heldBy, NO_CHARACTER } from '../tables/seats.ts'
import { changed } from './changed.ts'
import { numbersOf } from './numbers.ts'
import { selfCombatant } from './roster.ts'
import {
  changesSightOrSize,
  combatantById,
  type EncounterCore,
  effectEntry,
  packOf,
} from './tracker.ts'
import { visibleEffects } from './views.ts'

/** On one combatant. */
export const MAX_EFFECTS = 20
const MAX_ROUNDS = 100

export function addEffect(core: EncounterCore, room: Room, seat: Seat, asked: Untrusted): Answer {
  const target = combatantById(room, text(asked.targetId))
  if (!target) return refuse('That creature isn’t in the fight.')
  const effect = readEffect(core, room, seat, asked)
  return refused(effect) ? effect : putOn(core, room, target, effect)
}

export function addEffectToSelf(
  core: EncounterCore,
  room: Room,
  seat: Seat,
  asked: Untrusted,
): Answer {
  if (!heldBy(core, room, seat)) return NO_CHARACTER
  const effect = readEffect(core, room, seat, asked)
  if (refused(effect)) return effect
  // Only now: nobody joins a fight by what was refused.
  const self = selfCombatant(core, room, seat)
  return self ? putOn(core, room, self, effect) : NO_CHARACTER
}

function putOn(core: EncounterCore, room: Room, target: Combatant, effect: CombatEffect): Answer {
  const before = target.effects ?? []
  const others = before.filter(
    ({ kind, ref }) => effect.ref === undefined || kind !== effect.kind || ref !== effect.ref,
  )
  const now = [...others, effect].slice(-MAX_EFFECTS)
  target.effects = now
  if (visibleEffects(core, room, target, false).includes(effect)) {
    const name = numbersOf(core, room, target)?.name ?? target.name
    core.broadcast(room, { type: 'system', text: `${name} is ${inWords(effect)}.` })
  }
  changed(core, room)
  const gone = before.filter((each) => !now.includes(each))
  if ([effect, ...gone].some((each) => changesSightOrSize(core, room, each))) core.pushRoom(room)
  return { ok: true }
}

function readEffect(
  core: EncounterCore,
  room: Room,
  seat: Seat,
  asked: Untrusted,
): CombatEffect | Refusal {
  if (!core.rulesFor(packOf(core, room))) return refuse('This game system has no combat rules.')
  const kind = asked.kind === 'condition' ? 'condition' : 'effect'
  const ref = typeof asked.ref === 'string' ? asked.ref : undefined
  const entry = effectEntry(core, room, { kind, ref })
  const name = entry ? text(entry.name) || entry.key : trimmed(asked.name, MAX_EFFECT_NAME)
  if (!name) return refuse('Name the effect.')
  const note = typeof asked.note === 'string' ? trimmed(asked.note, MAX_EFFECT_NOTE) : ''
  const rounds = Math.floor(number(asked.rounds) ?? 0)
  return {
    id: newId(),
    kind,
    ...(entry && { ref: entry.key }),
    name,
    ...(note && { note }),
    ...(rounds > 0 && { rounds: Math.min(rounds, MAX_ROUNDS) }),
    sourceSeatId: seat.id,
    sourceName: seat.name,
  }
}

function inWords({ name, note, rounds }: CombatEffect): string {
  const noted = note ? ` (${note})` : ''
  const length = rounds ? ` for ${rounds} round${rounds === 1 ? '' : 's'}` : ''
  return `${name}${noted}${length}`
}

export function removeEffect(
  core: EncounterCore,
  room: Room,
  seat: Seat,
  { targetId, effectId }: { targetId: string; effectId: string },
): Answer {
  const target = combatantById(room, targetId)
  const effect = target?.effects?.find(({ id }) => id === effectId)
  if (!target || !effect) return refuse('That effect is already gone.')
  const own = target.kind === 'pc' && target.seatId === seat.id
  if (!seat.isGM && !own && effect.sourceSeatId !== seat.id) {
    return refuse('Only the GM, or whoever put it there, can remove that.')
  }
  target.effects = (target.effects ?? []).filter((each) => each !== effect)
  changed(core, room)
  if (changesSightOrSize(core, room, effect)) core.pushRoom(room)
  return { ok: true }
}
