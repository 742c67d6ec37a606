// Reads the table out of a backup. Anybody can write such a file by hand, and whatever is taken from it is soon
// handled by rules that trust their own records: so only what has the right shape is taken, piece by piece.
import { randomUUID } from 'node:crypto'
import type { SharedContent } from '../../protocol/index.ts'
import { isRecord, list, record, text, type Untrusted } from '../input/read.ts'
import { type Guard, isNumber, isText, mapOf, shape } from '../input/shape.ts'
import { MAX_LIGHTS } from '../map/lights.ts'
import { MAX_SCENES } from '../map/scenes.ts'
import { MAX_STAIRS } from '../map/stairs.ts'
import { MAX_TOKENS } from '../map/tokens.ts'
import { MAX_WALLS } from '../map/walls.ts'
import type { Encounter, Scene, Surface } from '../tables/room.ts'
import type { OlderSeat, OlderTable } from './deserialise.ts'
import { isCharacter } from './shapes/character.ts'
import { isCombatant, isCreature } from './shapes/encounter.ts'
import { isLogEntry } from './shapes/log.ts'
import { isColor, isGrid, isImage, isLight, isStair, isToken, isWall } from './shapes/map.ts'

const MAX_SEAT_NAME = 32

const isShared = shape<SharedContent>({
  id: isText,
  name: isText,
  kind: isText,
  kindName: isText,
})

/** Everything but the id and the name, which a restored table doesn't take from its backup as they stand. */
export function tableFrom(table: Untrusted): Omit<OlderTable, 'id' | 'name'> {
  const labels = fitting(table.labels, mapOf(isText))
  return {
    listed: table.listed !== false,
    systemId: fitting(table.systemId, isText),
    createdAt: fitting(table.createdAt, isNumber) ?? Date.now(),
    log: allFitting(table.log, isLogEntry),
    encounter: encounterFrom(table.encounter),
    ...surfaceFrom(table),
    maxPlayers: fitting(table.maxPlayers, isNumber),
    shareContent: table.shareContent === true,
    shared: allFitting(table.shared, isShared),
    scenes: Array.isArray(table.scenes)
      ? table.scenes.filter(isRecord).map(sceneFrom).slice(0, MAX_SCENES)
      : null,
    sceneId: fitting(table.sceneId, isText),
    labels,
    customMonsters: list(table.customMonsters).map(withBlanks).filter(isCreature),
    seats: list(table.seats).flatMap(seatFrom),
  }
}

function fitting<T>(value: unknown, fits: Guard<T>): T | null {
  return fits(value) ? value : null
}

function allFitting<T>(value: unknown, fits: Guard<T>): T[] {
  return list(value).filter(fits)
}

function surfaceFrom(given: Untrusted): Surface {
  return {
    map: fitting(given.map, isImage),
    grid: fitting(given.grid, isGrid),
    walls: allFitting(given.walls, isWall).slice(0, MAX_WALLS),
    lights: allFitting(given.lights, isLight).slice(0, MAX_LIGHTS),
    tokens: allFitting(given.tokens, isToken).slice(0, MAX_TOKENS),
    lighting: given.lighting === true,
  }
}

function sceneFrom(given: Untrusted): Scene {
  return {
    id: text(given.id) || randomUUID(),
    label: text(given.label),
    ...surfaceFrom(given),
    stairs: allFitting(given.stairs, isStair).slice(0, MAX_STAIRS),
  }
}

function encounterFrom(value: unknown): Encounter | null {
  const { combatants: given, round, turn } = record(value)
  if (!Array.isArray(given)) return null
  const combatants = given.map(combatantFrom).filter(isCombatant)
  const complete = combatants.length === given.length
  return {
    round: fitting(round, isNumber) ?? 0,
    // A place in the list means somebody else once one of them is missing.
    turn: (complete ? fitting(turn, isNumber) : null) ?? -1,
    combatants,
  }
}

function combatantFrom(value: unknown): unknown {
  const combatant = record(value)
  return combatant.kind === 'monster'
    ? { ...combatant, creature: withBlanks(combatant.creature) }
    : combatant
}

/** Bestiaries leave out what a creature doesn't have. */
function withBlanks(creature: unknown): unknown {
  return {
    cr: '',
    initiative: 0,
    hpDice: '',
    speed: '',
    saves: {},
    resistances: [],
    immunities: [],
    vulnerabilities: [],
    traits: [],
    actions: [],
    ...record(creature),
  }
}

/** A seat is its token; without one nobody could ever sit there again. */
function seatFrom(value: unknown): OlderSeat[] {
  const seat = record(value)
  if (!isText(seat.token) || seat.token === '') return []
  const characters = Object.entries(record(seat.characters)).flatMap(([systemId, character]) =>
    isCharacter(character) ? [[systemId, character] as const] : [],
  )
  return [
    {
      id: text(seat.id) || randomUUID(),
      token: seat.token,
      name: text(seat.name, MAX_SEAT_NAME) || 'Player',
      ...(isColor(seat.color) ? { color: seat.color } : {}),
      isGM: seat.isGM === true,
      joinedAt: fitting(seat.joinedAt, isNumber) ?? Date.now(),
      portrait: fitting(seat.portrait, isImage),
      characters: Object.fromEntries(characters),
    },
  ]
}
