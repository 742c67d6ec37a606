// Who is in the fight.
import { NEW_CHARACTER_NAME } from '../../engine/terms.ts'
import { clamp, number } from '../../ground/input/read.ts'
import { type Answer, MAX_CREATURES, MOST_CREATURES_AT_ONCE, refuse } from '../../protocol/index.ts'
import { newId } from '../combat/judge.ts'
import { rollFormula } from '../dice/roll.ts'
import type { Creature } from '../tables/creature.ts'
import type { CharacterCombatant, Room, Seat } from '../tables/room.ts'
import { heldBy } from '../tables/seats.ts'
import { creatures } from './bestiary.ts'
import { healthChanged, rosterChanged } from './changed.ts'
import {
  combatantById,
  combatantOfSeat,
  type EncounterCore,
  emptyEncounter,
  encounterOf,
} from './tracker.ts'

export function addCreature(
  core: EncounterCore,
  room: Room,
  key: string,
  count: unknown,
  rollHp: boolean,
): Answer {
  const found = creatures(core, room).find((creature) => creature.key === key)
  if (!found) return refuse('No creature by that name.')
  const { combatants } = encounterOf(room)
  const already = combatants.filter(
    (each) => each.kind === 'monster' && each.creatureKey === key,
  ).length
  const copies = Math.ceil(clamp(number(count) || 1, 1, MOST_CREATURES_AT_ONCE))
  const free = MAX_CREATURES - combatants.filter(({ kind }) => kind === 'monster').length
  if (copies > free) return refuse(fullFight(free))
  for (let i = 0; i < copies; i++) {
    const hp = hitPointsOf(found, rollHp)
    const numbered = copies > 1 || already > 0
    combatants.push({
      id: newId(),
      kind: 'monster',
      name: numbered ? `${found.name} ${already + i + 1}` : found.name,
      initiative: null,
      creatureKey: key,
      hp,
      maxHp: hp,
      creature: structuredClone(found),
    })
  }
  rosterChanged(core, room)
  return { ok: true }
}

/** A fight that was larger before there was a limit stays as it is. */
function fullFight(free: number): string {
  return free > 0
    ? `A fight has room for ${MAX_CREATURES} creatures, and ${free} more fit into this one.`
    : `A fight has room for ${MAX_CREATURES} creatures. Remove some, then add more.`
}

/** The listed hit points where none are rolled. */
function hitPointsOf({ hp, hpDice }: Creature, rolls: boolean): number {
  const rolled = rolls && hpDice ? rollFormula(hpDice) : null
  return rolled && !('error' in rolled) ? Math.max(1, rolled.total) : hp
}

/** Everybody with a character, connected or not; a GM only with one that was really built. */
export function addParty(core: EncounterCore, room: Room): Answer<{ added: number }> {
  const { combatants } = encounterOf(room)
  const joining = [...room.seats.values()].flatMap((seat) => {
    const character = heldBy(core, room, seat)?.character
    if (!character || combatantOfSeat(room, seat.id)) return []
    return seat.isGM && character.name === NEW_CHARACTER_NAME
      ? []
      : [pcCombatant(seat, character.name)]
  })
  combatants.push(...joining)
  rosterChanged(core, room)
  return { ok: true, added: joining.length }
}

function pcCombatant(seat: Seat, name: string): CharacterCombatant {
  return { id: newId(), kind: 'pc', seatId: seat.id, name, initiative: null }
}

/**
 * A seat's own place in the fight, made when there is none: conditions and reactions need no fight. Null without
 * a character.
 */
export function selfCombatant(
  core: EncounterCore,
  room: Room,
  seat: Seat,
): CharacterCombatant | null {
  const held = heldBy(core, room, seat)
  if (!held) return null
  const there = combatantOfSeat(room, seat.id)
  if (there) return there
  const made = pcCombatant(seat, held.character.name)
  encounterOf(room).combatants.push(made)
  // From now on its token can be aimed at.
  core.pushRoom(room)
  return made
}

export function remove(core: EncounterCore, room: Room, id: string): void {
  const encounter = encounterOf(room)
  const place = encounter.combatants.findIndex((each) => each.id === id)
  if (place < 0) return
  encounter.combatants.splice(place, 1)
  // Whoever had the turn keeps it; if it was this one, the next in line has it now.
  if (place < encounter.turn) encounter.turn -= 1
  if (encounter.turn >= encounter.combatants.length) {
    encounter.turn = encounter.combatants.length > 0 ? 0 : -1
  }
  rosterChanged(core, room)
}

export function clear(core: EncounterCore, room: Room): void {
  room.encounter = emptyEncounter()
  rosterChanged(core, room)
}

/** A monster's only: a character's hit points are its sheet's. */
export function setHp(core: EncounterCore, room: Room, id: string, hp: unknown): void {
  const who = combatantById(room, id)
  if (who?.kind !== 'monster') return
  who.hp = clamp(Math.floor(number(hp) ?? 0), 0, 2 * who.maxHp)
  healthChanged(core, room, who)
}
