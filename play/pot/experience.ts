// Experience is handed out by the GM and by nobody else. What a fight was worth is only an offer.
import { own } from '../../engine/records.ts'
import type { Character, Pack } from '../../engine/types.ts'
import { trimmed, wholeNumber } from '../../ground/input/read.ts'
import { type Answer, MAX_AWARD_REASON, refuse } from '../../protocol/index.ts'
import { changeCharacters, withValues } from '../sheet/change-character.ts'
import type { Room, Seat } from '../tables/room.ts'
import { heldBy } from '../tables/seats.ts'
import { changed } from './changed.ts'
import { chosenSeats, type PartyCore } from './store.ts'

/** Given or taken back at once. */
const MAX_AWARD = 1_000_000

/** Who fled, surrendered or still stands isn't counted: the rest is the GM's call. */
export function encounterXp(room: Room): { total: number; from: { name: string; xp: number }[] } {
  const from = (room.encounter?.combatants ?? []).flatMap((combatant) => {
    if (combatant.kind !== 'monster' || combatant.hp > 0) return []
    const xp = wholeNumber(combatant.creature.xp, 0, Number.MAX_SAFE_INTEGER, 0)
    return xp > 0 ? [{ name: combatant.name, xp }] : []
  })
  return { total: from.reduce((sum, { xp }) => sum + xp, 0), from }
}

/** Gives everybody chosen the same amount; a negative one takes it back. */
export function awardXp(
  core: PartyCore,
  room: Room,
  seatIds: unknown,
  each: unknown,
  why: unknown,
): Answer<{ each: number; to: string[] }> {
  const pack = core.packFor(room.systemId)
  const field = experienceField(pack)
  if (!pack || field === null) return refuse('This game system doesn’t track experience.')
  const amount = wholeNumber(each, -MAX_AWARD, MAX_AWARD, 0)
  if (amount === 0) return refuse('How much?')
  const chosen = chosenSeats(room, seatIds)
  if (chosen.length === 0) return refuse('Choose who earned it.')

  const wiser = new Map<Seat, Character>()
  const to = chosen.flatMap((seat) => {
    const character = wiser.get(seat) ?? heldBy(core, room, seat)?.character
    if (!character) return []
    const before = wholeNumber(own(character.fields, field), 0, Number.MAX_SAFE_INTEGER, 0)
    const fields = withValues(character.fields, { [field]: Math.max(0, before + amount) })
    wiser.set(seat, { ...character, fields })
    return character.name || seat.name
  })
  if (to.length === 0) return refuse('Nobody there has a character yet.')
  changeCharacters(core, room, wiser)
  const given = amount.toLocaleString('en-US', { signDisplay: 'always' })
  const reason = trimmed(why, MAX_AWARD_REASON)
  const sentence = `${given} XP to ${to.join(', ')}${reason && ` — ${reason}`}.`
  core.broadcast(room, { type: 'system', text: sentence })
  changed(core, room)
  return { ok: true, each: amount, to }
}

function experienceField(pack: Pack | null): string | null {
  const field = pack?.experience?.field
  return typeof field === 'string' && field !== '' ? field : null
}
