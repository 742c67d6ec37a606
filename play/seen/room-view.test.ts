import { Server } from 'socket.io'
import { beforeEach, expect, test } from 'vitest'
import { sanitizeCharacter } from '../../engine/index.ts'
import type { Wall } from '../../protocol/index.ts'
import { busyTable, FULL } from '../map/fixtures/busy-table.ts'
import { sightedGame } from '../map/fixtures/sighted-game.ts'
import { joinFight, makeTableCore, place, sit } from '../map/fixtures/table.ts'
import { addScene, showScene } from '../map/scenes.ts'
import { addStair } from '../map/stairs.ts'
import { addWall } from '../map/walls.ts'
import { scenesFrom } from '../store/shapes/map.ts'
import { type CombatEffect, emptyRoom, type Room, type Seat } from '../tables/room.ts'
import { roomViews } from './room-view.ts'

/** A relayed page is thrown out by a longer message. */
const RELAYED = 256 * 1024

const core = makeTableCore(new Server(), sightedGame)

let room: Room
let gm: Seat
let ann: Seat
let bob: Seat

/** Ann stands in the west of a hall, which a wall with a door parts from the east. Bob has no token. */
beforeEach(() => {
  room = { ...emptyRoom('table'), systemId: sightedGame.id }
  gm = sit(room, 'Gia', { isGM: true })
  ann = sit(room, 'Ann')
  bob = sit(room, 'Bob')
  play(ann, 'human', 5)
  place(room, 'Ann', { seatId: ann.id, x: 0.25 })
  // So long that no id that is made by chance holds them.
  place(room, 'Goblin', { x: 0.3, hp: 12345678, maxHp: 87654321 })
  place(room, 'Lurker', { x: 0.8 })
  addWall(room, { x1: 0.5, y1: 0, x2: 0.5, y2: 0.4 })
  addWall(room, { x1: 0.5, y1: 0.4, x2: 0.5, y2: 0.6, door: true, locked: true, pickDC: 37.5 })
  addWall(room, { x1: 0.5, y1: 0.6, x2: 0.5, y2: 1 })
  addWall(room, { x1: 0.9, y1: 0.2, x2: 0.9, y2: 0.8 })
})

function play(seat: Seat, species: string, hp: number) {
  const character = { fields: { species }, resources: { hp: { value: hp } } }
  seat.characters[sightedGame.id] = sanitizeCharacter(sightedGame, character)
}

const conditions = (...refs: string[]): { effects: CombatEffect[] } => ({
  effects: refs.map((ref) => ({
    id: ref,
    kind: 'condition',
    ref,
    name: ref,
    sourceSeatId: gm.id,
    sourceName: gm.name,
  })),
})

const tokensOf = (seat: Seat) => core.roomInfo(room, seat).tokens.map(({ label }) => label)

test('a player is sent what the party sees, and none of the GM’s secrets', () => {
  const crypt = addScene(room, { label: 'Crypt' })
  if (!crypt.ok) throw new Error(crypt.error)
  showScene(room, room.scenes?.[0]?.id ?? '')
  addStair(room, { toSceneId: crypt.scene.id, label: 'Down' })

  const secrets = ['Lurker', 'Crypt', crypt.scene.id, '37.5', '12345678', '87654321']
  const toldTo = (seat: Seat) => {
    const told = JSON.stringify(core.roomInfo(room, seat))
    return secrets.filter((secret) => told.includes(secret))
  }
  expect(toldTo(gm)).toEqual(secrets)
  expect(toldTo(bob)).toEqual([])

  const seen = core.roomInfo(room, bob)
  expect(seen.tokens).toMatchObject([
    { label: 'Ann', hurt: 0.5, health: null, reach: 5 },
    { label: 'Goblin', hurt: null, health: { name: 'Hurt' } },
  ])
  expect(seen.walls.map(({ locked }) => locked)).toEqual([false, true, false])
  expect(seen.stairs).toMatchObject([{ label: 'Down', direction: 'across' }])
  expect(seen.fog).toHaveLength(1)
})

test('a GM who prepares a stored map sees that one, and the players still the table', () => {
  const crypt = addScene(room, { label: 'Crypt' })
  if (!crypt.ok) throw new Error(crypt.error)
  place(room, 'Lich', {})
  showScene(room, room.scenes?.[0]?.id ?? '')
  gm.editingSceneId = crypt.scene.id
  expect(core.roomInfo(room, gm)).toMatchObject({
    tokens: [{ label: 'Lich' }],
    editing: crypt.scene.id,
  })
  expect(tokensOf(bob)).toEqual(['Ann', 'Goblin'])
})

test('an open door shows what lies behind the wall it was drawn on, and the wall stays', () => {
  room.walls = []
  addWall(room, { x1: 0.5, y1: 0, x2: 0.5, y2: 1 })
  addWall(room, { x1: 0.5, y1: 0.4, x2: 0.5, y2: 0.6, door: true })
  const [wall, door] = room.walls
  expect(tokensOf(bob)).not.toContain('Lurker')
  if (door) door.open = true
  expect(tokensOf(bob)).toContain('Lurker')
  expect(core.roomInfo(room, bob).walls[0]).toMatchObject({ y1: 0, y2: 1 })
  expect(room.walls[0]).toBe(wall)
})

test('the invisible stay hidden without fog too, but not from their own player or a seer', () => {
  joinFight(room, 'Goblin', conditions('unseen'))
  joinFight(room, ann, conditions('unseen'))
  expect([tokensOf(ann), tokensOf(bob)]).toEqual([['Ann'], []])
  room.fog = false
  expect([tokensOf(ann), tokensOf(bob)]).toEqual([['Ann', 'Lurker'], ['Lurker']])
  place(room, 'Bob', { seatId: bob.id, x: 0.8 })
  joinFight(room, bob, conditions('seer'))
  expect(tokensOf(ann)).toEqual(['Ann', 'Goblin', 'Lurker', 'Bob'])
})

test('a party without eyes is sent the picture and nothing on it', () => {
  joinFight(room, ann, conditions('blinded'))
  const { tokens, walls, lights, fog, grid } = core.roomInfo(room, ann)
  expect({ tokens, walls, lights, fog }).toEqual({ tokens: [], walls: [], lights: [], fog: [] })
  expect(grid).toEqual({ squares: 20, feet: 5, show: true })
})

test('in the dark, only light and darkvision show anything', () => {
  room.lighting = true
  room.lights = [{ id: 'far', x: 0.8, y: 0.5, radius: 0.2 }]
  expect(tokensOf(bob)).toEqual(['Ann'])
  play(ann, 'elf', 5)
  expect(tokensOf(bob)).toEqual(['Ann', 'Goblin'])
  play(ann, 'human', 5)
  room.lights.push({ id: 'near', x: 0.35, y: 0.5, radius: 0.1 })
  const { tokens, lights } = core.roomInfo(room, bob)
  expect(tokens).toHaveLength(2)
  expect(lights.map(({ id }) => id)).toEqual(['near'])
})

test('a damaged save still shows every seat its map', () => {
  const before = tokensOf(bob)
  const damaged = {
    grid: {},
    lights: [{}],
    walls: [...room.walls, { x1: 0.3, x2: null, y2: 1e300 }, { x1: -1e9, y1: 0, x2: 1e9, y2: 0 }],
    scenes: scenesFrom([{ id: 'cellar' }]),
    sceneId: 'gone',
  }
  Object.assign(room, JSON.parse(JSON.stringify(damaged)))
  expect(tokensOf(bob)).toEqual(before)
  expect(tokensOf(gm)).toHaveLength(3)
})

/** A wall of which only the first part was built, so that everybody sees far past it. */
const stump = (wall: Wall): Wall => ({
  ...wall,
  x2: wall.x1 + (wall.x2 - wall.x1) / 20,
  y2: wall.y1 + (wall.y2 - wall.y1) / 20,
})

test.each([
  ['a usual party', FULL.heroes, (wall: Wall) => wall],
  ['a crowd', FULL.seats - 1, (wall: Wall) => wall],
  ['a crowd in the open', FULL.seats - 1, stump],
])(
  'on a full table, players who see the same share one view, and a relay carries that of %s',
  (_, heroes, build) => {
    const full = busyTable(sightedGame, { ...FULL, heroes })
    full.walls = full.walls.map(build)
    const views = new Set(Array.from(full.seats.values(), roomViews(core, full)))
    expect(views.size).toBe(2)
    for (const view of views) {
      expect(Buffer.byteLength(JSON.stringify(view))).toBeLessThan(RELAYED)
    }
  },
)
