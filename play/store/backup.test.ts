import { describe, expect, it } from 'vitest'
import { TERMS } from '../../ground/language/terms.ts'
import type { Room } from '../tables/room.ts'
import { keyOf } from '../tables/seat-keys.ts'
import { exportTable, imagesIn, importTable } from './backup.ts'
import { playedRoom } from './fixtures/played-room.ts'
import { serialise } from './serialise.ts'

const backup = (room = playedRoom()) => JSON.parse(JSON.stringify(exportTable(room)))

function restore(data: unknown, asked = {}): Room {
  const imported = importTable(data, asked)
  if (!imported.ok) throw new Error(imported.error)
  return imported.room
}

it('a backup brings the table back as a new one, without its password, its bans and its co-GMs', () => {
  const room = playedRoom()
  const restored = restore(backup(room))
  const brought = (seats: Room['seats']) => {
    const back = { coGM: false, accountId: null, socketId: null, tier: 'guest' }
    const keyed = [...seats.values()].map(({ token, ...seat }) => {
      return { ...seat, ...back, token: keyOf(room, token) }
    })
    return new Map(keyed.map((seat) => [seat.token, seat]))
  }
  expect(restored).toEqual({
    ...room,
    id: expect.stringMatching(/^Dragon Keep-r[0-9a-z]{8}$/),
    savedAt: expect.any(Number),
    liveSince: expect.any(Number),
    seats: brought(room.seats),
    setAside: brought(room.setAside),
    // What stays behind
    fog: true,
    music: null,
    password: null,
    banned: new Map(),
    muted: new Map(),
    wrongGuesses: [],
    lockedUntil: 0,
  })
})

it('whoever reads a game’s files finds of a seat what every program writes, as long as its rules take all of it', () => {
  const room = playedRoom()
  const [seat] = room.seats.values()
  if (seat) seat.asMade = {}
  const membersIn = (table: object) => Object.keys(JSON.parse(JSON.stringify(table)).seats[0])
  const backedUp = ['id', 'token', 'name', 'color', 'isGM', 'joinedAt', 'portrait', 'characters']
  expect(membersIn(exportTable(room).table)).toEqual(backedUp)
  expect(membersIn(serialise(room)).toSorted()).toEqual(
    [...backedUp, 'coGM', 'accountId'].toSorted(),
  )
})

it('two restores of one backup are two tables', () => {
  const data = backup()
  expect(restore(data).id).not.toBe(restore(data).id)
  expect(restore(data, { id: 'mine', name: 'x'.repeat(70) })).toMatchObject({
    id: 'mine',
    name: 'x'.repeat(60),
  })
})

it('a name that nobody could sit down with is not brought back', () => {
  const data = backup()
  data.table.seats[0].name = TERMS[0]?.term
  data.table.seats[1].name = 'Bo\u202e\n'
  expect([...restore(data).seats.values()].map(({ name }) => name)).toEqual(['Player', 'Bo', 'Cy'])
})

it('a backup names each of its pictures once, and no other file', () => {
  const data = backup()
  data.table.scenes[1].map.file = '../../settings.json'
  expect(imagesIn(data)).toEqual([
    'map-1a-ff.png',
    'token-3c-dd.jpg',
    'token-4d-cc.jpg',
    'token-1a-ff.png',
  ])
  expect(restore(data).scenes?.[1]?.map).toBeNull()
})

it.each([
  ['That file isn’t readable.', null],
  ['That isn’t a Quorvell table backup.', { format: 'something else' }],
  ['It is a game’s own file: put it into', serialise(playedRoom())],
  ['(format 2)', { version: 2 }],
  ['(format unknown)', { version: undefined }],
  ['That backup is missing the table itself.', { table: { seats: 7 } }],
  ['That backup has no seats in it.', { table: { seats: [{ name: 'Ann' }, null] } }],
])('a file that can’t be restored is refused: %s', (sentence, change) => {
  expect(importTable(change && { ...backup(), ...change })).toEqual({
    ok: false,
    error: expect.stringContaining(sentence),
  })
})

it('a creature that came with few words from its bestiary stays in the fight', () => {
  const data = backup()
  const [goblin] = data.table.encounter.combatants
  const { key, name, type, ac, hp, source } = goblin.creature
  goblin.creature = { key, name, type, ac, hp, source }
  expect(restore(data).encounter).toMatchObject({ turn: 0, combatants: [{ name }, {}] })
})

describe('a backup written by hand', () => {
  const JUNK: unknown[] = [
    null,
    7,
    'x',
    [],
    {},
    { toString: 1 },
    [null],
    [[]],
    [{}],
    [{ combatants: [null] }],
  ]

  it('leaves only what fits on the table', () => {
    const table = backup().table
    for (const key of Object.keys(table).filter((member) => member !== 'seats')) {
      for (const junk of JUNK) {
        const room = restore({ ...backup(), table: { ...table, [key]: junk } })
        for (const list of [room.tokens, room.walls, room.lights, room.log, room.customMonsters]) {
          expect(list.every((item) => Object.keys(item ?? {}).length > 0)).toBe(true)
        }
      }
    }
  })

  it('keeps the good of a list and a fight when one entry is broken', () => {
    const data = backup()
    data.table.tokens.push({ ...data.table.tokens[0], x: '1' }, null)
    data.table.encounter.combatants[0].hp = 'lots'
    const room = restore(data)
    expect(room.tokens).toHaveLength(1)
    expect(room.encounter).toMatchObject({ turn: -1, combatants: [{ kind: 'pc' }] })
  })

  it('brings no more than one map may hold', () => {
    const data = backup()
    data.table.walls = Array.from({ length: 5000 }, () => data.table.walls[0])
    expect(restore(data).walls).toHaveLength(400)
  })
})
