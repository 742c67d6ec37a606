import { Server } from 'socket.io'
import { beforeEach, expect, test, vi } from 'vitest'
import type { TableIo } from '../core.ts'
import { sightedGame } from '../map/fixtures/sighted-game.ts'
import { joinFight, makeTableCore, place, sit } from '../map/fixtures/table.ts'
import { addWall } from '../map/walls.ts'
import { emptyRoom, type Room, type Seat } from '../tables/room.ts'
import { playFx } from './play-fx.ts'
import { situationsFor } from './situations.ts'

const io: TableIo = new Server()
const core = makeTableCore(io, sightedGame)

let room: Room
let ann: Seat
let bob: Seat

beforeEach(() => {
  room = { ...emptyRoom('table'), systemId: sightedGame.id }
  ann = sit(room, 'Ann', { socketId: 'ann' })
  bob = sit(room, 'Bob', { socketId: 'bob' })
  place(room, 'Ann', { seatId: ann.id, x: 0.2 })
  joinFight(room, ann)
})

test('a shot knows whether either side is unseen, and who stands too near', () => {
  const shot = (target: string) => situationsFor(core, room, ann, `fighter-${target}`, true)
  // On the usual grid, a twentieth of the map is five feet.
  const goblin = place(room, 'Goblin', { x: 0.25 })
  joinFight(room, 'Goblin')
  expect(shot('Goblin')).toEqual({
    targetUnseen: false,
    attackerUnseen: false,
    rangedInMelee: true,
  })
  goblin.x = 0.26
  expect(shot('Goblin').rangedInMelee).toBe(false)
  addWall(room, { x1: 0.23, y1: 0, x2: 0.23, y2: 1 })
  expect(shot('Goblin')).toMatchObject({ targetUnseen: true, attackerUnseen: true })

  place(room, 'Orc', { x: 0.2 })
  joinFight(room, 'Orc', { hp: 0 })
  expect(shot('Orc')).toEqual({ targetUnseen: false, attackerUnseen: false, rangedInMelee: false })
  expect(shot('Nobody')).toEqual({ rangedInMelee: false })
  expect(situationsFor(core, room, bob, 'fighter-Orc', true)).toEqual({})
})

test('whoever sees the invisible sees through it, but not through walls', () => {
  const on = (who: string, ref: string) => {
    const source = { sourceSeatId: 'gm', sourceName: 'Gia' }
    const fighter = room.encounter?.combatants.find(({ name }) => name === who)
    const effect = { id: ref, kind: 'condition', ref, name: ref, ...source } as const
    if (fighter) fighter.effects = [effect]
  }
  const seenThrough = () =>
    situationsFor(core, room, ann, 'fighter-Goblin', false).seenThrough ?? 'nobody'
  joinFight(room, 'Goblin')
  on('Goblin', 'unseen')
  expect(seenThrough()).toBe('nobody')
  // Also at a table that plays without a map.
  on('Ann', 'seer')
  expect(seenThrough()).toEqual({ attacker: false, target: true })
  place(room, 'Goblin', { x: 0.4 })
  expect(seenThrough()).toEqual({ attacker: false, target: true })
  addWall(room, { x1: 0.3, y1: 0, x2: 0.3, y2: 1 })
  expect(seenThrough()).toBe('nobody')

  room.walls = []
  on('Ann', 'unseen')
  on('Goblin', 'seer')
  expect(seenThrough()).toEqual({ attacker: true, target: false })
})

test('an animation is shown at every token on a player’s map, and tells them of no other', () => {
  const told = new Map<unknown, unknown>()
  vi.spyOn(io.of('/').adapter, 'broadcast').mockImplementation(({ data }, { rooms }) => {
    const [, { from, to }] = data
    for (const seat of rooms) told.set(seat, [from?.x, to?.x])
  })
  sit(room, 'Gia', { isGM: true, socketId: 'gm' })
  place(room, 'Ghost', { x: 0.3 })
  const unseen = { id: 'e', kind: 'condition', ref: 'unseen', name: 'Unseen' } as const
  joinFight(room, 'Ghost', { effects: [{ ...unseen, sourceSeatId: 'gm', sourceName: 'Gia' }] })
  place(room, 'Goblin', { x: 0.4 })
  joinFight(room, 'Goblin')

  playFx(core, room, ann, 'arrow', 'fighter-Ghost')
  expect(Object.fromEntries(told)).toEqual({
    gm: [0.2, 0.3],
    ann: [0.2, undefined],
    bob: [0.2, undefined],
  })
  playFx(core, room, ann, 'arrow', 'fighter-Goblin')
  // Bob has no token, and sees what the party sees.
  expect([told.get('ann'), told.get('bob')]).toEqual([
    [0.2, 0.4],
    [0.2, 0.4],
  ])
  told.clear()
  playFx(core, room, bob, 'arrow', 'fighter-Goblin')
  expect(told.size).toBe(0)
})
