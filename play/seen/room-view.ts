// What one seat is told about its table. The map is not the same for everybody: fog is worked out here and
// never drawn over a whole map in somebody's browser.
import type { Fraction, MapView, RoomView, SeatId, Token } from '../../protocol/index.ts'
import { healthBand, reachOf } from '../combat/health.ts'
import type { Core } from '../core.ts'
import { editedScene, list } from '../map/scenes.ts'
import { mapViewForGM, mapViewForPlayers, type TokenFacts } from '../map/seat-view.ts'
import { stairsFor } from '../map/stairs.ts'
import { publicMusic } from '../music/music.ts'
import { combatantFinder } from '../tables/combatants.ts'
import { type Room, type Seat, seatById } from '../tables/room.ts'
import { heldBy } from '../tables/seats.ts'
import { mapOptsFor } from './senses.ts'

export type ViewCore = Pick<
  Core,
  'packFor' | 'whyUnloaded' | 'rulesFor' | 'resolveCharacter' | 'content' | 'encounters'
>

/**
 * Views of a table at one moment. What several seats share is worked out once, and seats that are told the
 * same are given the same record, so that a push can write it once.
 */
export function roomViews(core: ViewCore, room: Room): (seat: Seat) => RoomView {
  const rules = core.rulesFor(core.packFor(room.systemId))
  const combatantOf = combatantFinder(room)
  const hurt = new Map<SeatId, Fraction | null>()
  const facts: TokenFacts = {
    healthOf(token) {
      if (token.hp === null || !token.maxHp) return null
      // A creature that fights has its hit points in the fight.
      const combatant = combatantOf(token)
      const { hp, maxHp } = combatant?.kind === 'monster' ? combatant : token
      return healthBand(rules, hp ?? 0, maxHp ?? 0)
    },
    reach(token) {
      const combatant = combatantOf(token)
      const own = combatant?.kind === 'monster' ? combatant.creature.reach : undefined
      return reachOf(rules, token.size, own)
    },
    portraitOf: (seatId) => seatById(room, seatId)?.portrait?.file ?? null,
    hurtOf: (seatId) => once(hurt, seatId, () => hurtOf(core, room, seatId)),
    combatantOf: (token) => combatantOf(token)?.id ?? null,
  }
  const common = commonPart(core, room)

  const forGMs = new Map<string | null, RoomView>()
  const gmView = (seat: Seat): RoomView => {
    const scene = editedScene(room, seat)
    const editing = scene?.id ?? null
    return once(forGMs, editing, () => ({
      ...common,
      ...mapViewForGM(room.id, scene ?? room, facts),
      music: publicMusic(room, seat),
      stairs: stairsFor(room, true),
      mySizes: null,
      library: list(room, seat),
      editing,
      ...(common.awaited && {
        awaited: { ...common.awaited, why: core.whyUnloaded(common.awaited.systemId) },
      }),
    }))
  }

  let mapOf: ((seatId: SeatId) => MapView) | null = null
  const forPlayers = new Map<MapView, Map<string, RoomView>>()
  const playerView = (seat: Seat): RoomView => {
    mapOf ??= mapViewForPlayers(room.id, room, facts, mapOptsFor(core, room, combatantOf))
    const map = mapOf(seat.id)
    const mySizes = core.encounters.sizesFor(room, seat.id)
    const sameMap = once(forPlayers, map, () => new Map<string, RoomView>())
    return once(sameMap, mySizes.join(), () => ({
      ...common,
      ...map,
      music: publicMusic(room, seat),
      stairs: stairsFor(room, false),
      mySizes,
    }))
  }

  return (seat) => (seat.isGM ? gmView(seat) : playerView(seat))
}

export function roomInfo(core: ViewCore, room: Room, seat: Seat): RoomView {
  return roomViews(core, room)(seat)
}

function once<Key, Value>(known: Map<Key, Value>, key: Key, make: () => Value): Value {
  const before = known.get(key)
  if (before !== undefined) return before
  const value = make()
  known.set(key, value)
  return value
}

/** What everybody at the table may know. The password itself is never told. */
function commonPart(core: ViewCore, room: Room) {
  const { id, name, listed, systemId, maxPlayers, shareContent, labels, shortRest } = room
  const awaited = room.awaitedSystem
  return {
    id,
    name: name || id,
    listed,
    systemId,
    hasPassword: room.password !== null,
    fogOn: room.fog,
    maxPlayers,
    shareContent,
    shared: core.content.shownToTable(room.shared),
    labels: labels && Object.keys(labels).length > 0 ? labels : null,
    ...(shortRest && shortRest.until > Date.now() ? { shortRest } : {}),
    ...(awaited === null ? {} : { awaited: { systemId: awaited } }),
  }
}

/** The share of its hit points that a seat's character has left, read from its sheet. */
export function hurtOf(
  core: Pick<Core, 'packFor' | 'rulesFor' | 'resolveCharacter'>,
  room: Room,
  seatId: SeatId,
): Fraction | null {
  const seat = seatById(room, seatId)
  const held = seat && heldBy(core, room, seat)
  const rules = held && core.rulesFor(held.pack)
  if (!rules) return null
  const { resources } = core.resolveCharacter(held.pack, held.character)
  const hitPoints = resources.find(({ key }) => key === rules.hitPoints)
  if (!hitPoints || hitPoints.max <= 0) return null
  return Math.min(Math.max(hitPoints.value / hitPoints.max, 0), 1)
}

/** The id of the combatant that a token stands for. */
export function combatantFor(room: Room, token: Token): string | null {
  return combatantFinder(room)(token)?.id ?? null
}
