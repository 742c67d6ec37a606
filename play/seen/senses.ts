// How the creatures of a table see. The game system's entries say it: those that a character is made of, and
// those of the effects on whoever is in the fight.
import { catalogEntry } from '../../engine/character/pack-index.ts'
import type { CatalogEntry } from '../../engine/types.ts'
import type { SeatId } from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import { sensesFrom, viewerFrom } from '../map/senses.ts'
import type { SightRules } from '../map/sight.ts'
import type { Eyes } from '../map/vision.ts'
import { combatantFinder } from '../tables/combatants.ts'
import { type Combatant, type Room, type Seat, seatById } from '../tables/room.ts'

type Game = Pick<Core, 'packFor' | 'rulesFor'>

/** The entries that a character's choices name: its species, its class and the like. */
function characterEntries(core: Game, room: Room, seat: Seat): CatalogEntry[] {
  const pack = core.packFor(room.systemId)
  const character = pack && seat.characters[pack.id]
  if (!pack || !character) return []
  return pack.fields.flatMap(({ type, catalog, key }) => {
    if (type !== 'choice') return []
    return catalogEntry(pack, catalog, character.fields[key]) ?? []
  })
}

/** An effect without a `ref` is a note that people keep; it changes nothing. */
function effectEntries(core: Game, room: Room, combatant: Combatant | null): CatalogEntry[] {
  if (!combatant?.effects?.length) return []
  const pack = core.packFor(room.systemId)
  const rules = core.rulesFor(pack)
  if (!pack || !rules) return []
  return combatant.effects.flatMap(({ kind, ref }) => {
    if (!ref) return []
    return catalogEntry(pack, kind === 'condition' ? rules.conditions : rules.effects, ref) ?? []
  })
}

/** How a seat's tokens see; null when nobody has that seat any more. */
export function sensesFor(core: Game, room: Room, seatId: SeatId): Eyes | null {
  const seat = seatById(room, seatId)
  if (!seat) return null
  const combatant = room.encounter?.combatants.find(
    (one) => one.kind === 'pc' && one.seatId === seatId,
  )
  const entries = [
    ...characterEntries(core, room, seat),
    ...effectEntries(core, room, combatant ?? null),
  ]
  return viewerFrom(sensesFrom(entries), room.grid)
}

export function sensesOfCombatant(core: Game, room: Room, combatant: Combatant): Eyes | null {
  return combatant.kind === 'pc'
    ? sensesFor(core, room, combatant.seatId)
    : viewerFrom(sensesFrom(effectEntries(core, room, combatant)), room.grid)
}

/** What the game and the table say of seeing: all players look out of the eyes of the whole party. */
export function mapOptsFor(
  core: Game,
  room: Room,
  combatantOf = combatantFinder(room),
): SightRules {
  return {
    senses: (seatId) => sensesFor(core, room, seatId),
    invisibleOf: (token) => sensesFrom(effectEntries(core, room, combatantOf(token))).invisible,
    party: new Set([...room.seats.values()].filter(({ isGM }) => !isGM).map(({ id }) => id)),
    fogOn: room.fog,
  }
}
