import { combatantFinder } from '../tables/combatants.ts'
import { type MonsterCombatant, mapsOf, type Room } from '../tables/room.ts'
import { returnSizes } from './sizes.ts'
import type { EncounterCore } from './tracker.ts'

/** Every change of the fight ends here. */
export function changed(core: EncounterCore, room: Room): void {
  const resized = returnSizes(core, room)
  core.saveTable(room)
  core.encounters.push(room)
  if (resized) core.pushRoom(room)
}

/** Who is in the fight changed. The map says which token stands for whom, so it is sent again too. */
export function rosterChanged(core: EncounterCore, room: Room): void {
  changed(core, room)
  core.pushRoom(room)
}

/**
 * A monster's hit points changed. A token that shows how hurt it is does so after the fight, too. On a map that
 * isn't shown, its name alone doesn't make it this monster's: a namesake may wait there.
 */
export function healthChanged(core: EncounterCore, room: Room, who: MonsterCombatant): void {
  const combatantOf = combatantFinder(room)
  const showing = mapsOf(room)
    .flatMap(({ tokens }) => tokens)
    .filter((token) => token.hp !== null && combatantOf(token) === who)
    .filter((token) => token.combatantId === who.id || room.tokens.includes(token))
  for (const token of showing) Object.assign(token, { hp: who.hp, maxHp: who.maxHp })
  changed(core, room)
  if (showing.length > 0) core.pushRoom(room)
}
