// Ten feet are ten feet, down as well as across, whatever a map's proportions are.
import { Server } from 'socket.io'
import { beforeEach, describe, expect, test } from 'vitest'
import { sanitizeCharacter } from '../../engine/index.ts'
import type { Token } from '../../protocol/index.ts'
import { canReachDoor } from '../map/doors.ts'
import { sightedGame } from '../map/fixtures/sighted-game.ts'
import { joinFight, makeTableCore, place, sit } from '../map/fixtures/table.ts'
import { addWall } from '../map/walls.ts'
import { emptyRoom, type Room, type Seat } from '../tables/room.ts'
import { situationsFor } from './situations.ts'

const core = makeTableCore(new Server(), sightedGame)

describe.each([
  [40, 40],
  [40, 20],
  [20, 40],
])('on a mat of %i by %i squares', (squares, rows) => {
  let room: Room
  let ann: Seat
  let hero: Token
  let goblin: Token

  beforeEach(() => {
    room = { ...emptyRoom('table'), systemId: sightedGame.id }
    room.grid = { squares, rows, feet: 5, show: true }
    ann = sit(room, 'Ann')
    hero = place(room, 'Ann', { seatId: ann.id, x: 0.05, y: 0.05 })
    goblin = place(room, 'Goblin', {})
    joinFight(room, ann)
    joinFight(room, 'Goblin')
  })

  /** Whether it is so with the goblin that many feet away: to the east, and to the south. */
  function bothWays(feet: number, holds: () => boolean): boolean[] {
    return [
      { x: hero.x + feet / 5 / squares, y: hero.y },
      { x: hero.x, y: hero.y + feet / 5 / rows },
    ].map((at) => {
      Object.assign(goblin, at)
      return holds()
    })
  }
  const seen = () => core.roomInfo(room, ann).tokens.some(({ label }) => label === 'Goblin')

  test('darkvision and lamps reach as far down as across', () => {
    room.lighting = true
    room.lights = [{ id: 'lamp', x: hero.x, y: hero.y, radius: 20 / 5 / squares }]
    expect([bothWays(22, seen), bothWays(23, seen)]).toEqual([
      [true, true],
      [false, false],
    ])
    const elf = sanitizeCharacter(sightedGame, { fields: { species: 'elf' } })
    ann.characters[sightedGame.id] = elf
    expect([bothWays(62, seen), bothWays(63, seen)]).toEqual([
      [true, true],
      [false, false],
    ])
  })

  test('an enemy within five feet spoils a shot from any side', () => {
    const spoiled = () => situationsFor(core, room, ann, null, true).rangedInMelee === true
    expect([bothWays(5, spoiled), bothWays(5.5, spoiled)]).toEqual([
      [true, true],
      [false, false],
    ])
  })

  test('a door opens to whoever stands near it, above it as well as beside it', () => {
    const reach = 0.08 * squares * 5
    const opens = () => {
      const { x, y } = goblin
      const half = 0.4 / rows
      const drawn = addWall(room, { x1: x, y1: y - half, x2: x, y2: y + half, door: true })
      return drawn.ok === true && canReachDoor(room, ann, drawn.wall.id).ok === true
    }
    expect([bothWays(reach - 0.1, opens), bothWays(reach + 0.1, opens)]).toEqual([
      [true, true],
      [false, false],
    ])
  })
})
