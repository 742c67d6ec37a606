// How the creatures of a table see. The game system's entries say it: those that a character is made of, and
// those of the effects on whoever is in the fight.
import { catalogEntry } from '../../engine/character/pack-index.ts'
import type { CatalogEntry } from '../../engine/types.ts'
import type { SeatId } from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import { combatantOfSeat, effectEntry } from '../encounter/tracker.ts'
import { sensesFrom, viewerFrom } from '../map/senses.ts'
import type { SightRules } from '../map/sight.ts'
import type { Eyes } from '../map/vision.ts'
import { combatantFinder } from '../tables/combatants.ts'
import { type Combatant, type Room, type Seat, seatById } from '../tables/room.ts'
import { heldBy } from '../tables/seats.ts'

type Game = Pick<Core, 'packFor' | 'rulesFor'>

/** The entries that a character's choices name: its species, its class and the like. */
function characterEntries(core: Game, room: Room, seat: Seat): CatalogEntry[] {
  const held = heldBy(core, room, seat)
  if (!held) return []
  const { pack, character } = held
  return pack.fields.flatMap(({ type, catalog, key }) => {
    if (type !== 'choice') return []
    return catalogEntry(pack, catalog, character.fields[key]) ?? []
  })
}

/** An effect without a `ref` is a note that people keep; it changes nothing. */
function effectEntries(core: Game, room: Room, combatant: Combatant | null): CatalogEntry[] {
  return (combatant?.effects ?? []).flatMap((effect) => effectEntry(core, room, effect) ?? [])
}

/** How a seat's tokens see; null when nobody has that seat any more. */
export function sensesFor(core: Game, room: Room, seatId: SeatId): Eyes | null {
  const seat = seatById(room, seatId)
  if (!seat) return null
  const entries = [
    ...characterEntries(core, room, seat),
    ...effectEntries(core, room, combatantOfSeat(room, seatId)),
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
