import { expect, test } from 'vitest'
import { loadPackFile } from '../../engine/index.ts'
import { cleanCreature } from '../encounter/bestiary.ts'
import { busyTable, FULL } from '../map/fixtures/busy-table.ts'
import { stash } from '../map/scenes.ts'
import { exportTable, importTable } from './backup.ts'
import { playedRoom } from './fixtures/played-room.ts'
import { serialise } from './serialise.ts'

const written = (held: unknown) => JSON.parse(JSON.stringify(held))

const many = <T>(thing: T, count = 300_000): T[] => Array(count).fill(thing)

function restored(data: unknown) {
  const imported = importTable(data)
  if (!imported.ok) throw new Error(imported.error)
  return imported
}

test('whatever play allows comes back whole, however much it is', () => {
  const room = { ...playedRoom(), ...busyTable(loadPackFile('systems/srd-5-2.system.json'), FULL) }
  // Stairs brought the tokens of forty maps to this one.
  room.tokens = room.tokens.flatMap((token) => many(token, 40))
  stash(room)
  const text = 'x'.repeat(1000)
  const large = { traits: Array(12).fill({ name: 'A', text }), actions: Array(12).fill({ text }) }
  room.customMonsters = Array.from({ length: 3000 }, (_, place) => {
    return cleanCreature({ name: `Own ${place}`, ...(place < 100 && large) }) ?? expect.fail()
  })
  const [goblin] = playedRoom().encounter?.combatants ?? []
  if (!goblin || !room.encounter) throw new Error('Nobody fights.')
  room.encounter.combatants = Array.from({ length: 1500 }, (_, id) => ({ ...goblin, id: `${id}` }))
  // A game system calls its lists what it likes.
  const rows = Array.from({ length: 200 }, (_, place) => ({ name: `${place}`, notes: text }))
  const [seat] = room.seats.values()
  const character = Object.values(playedRoom().seats.values().next().value?.characters ?? {})[0]
  if (!seat || !character) throw new Error('Nobody has a character.')
  seat.characters = { own: { ...character, lists: { effects: rows, log: rows, walls: rows } } }

  const { room: back, cut } = restored(written(exportTable(room)))
  expect(cut).toEqual([])
  const { encounter, customMonsters, tokens, walls, lights } = written(serialise(room))
  expect(written(serialise(back))).toMatchObject({
    encounter,
    customMonsters,
    tokens,
    walls,
    lights,
  })
  expect([...back.seats.values()][0]?.characters).toEqual(seat.characters)
})

test('a log comes back as its file holds it, also where that is longer than a table’s', () => {
  const data = written(exportTable(playedRoom()))
  const { room, cut } = restored({
    ...data,
    table: { ...data.table, log: many(data.table.log[0], 500) },
  })
  expect([room.log.length, cut]).toEqual([500, []])
})

const TOKEN = { id: '', label: '', color: '#ffffff', x: 0, y: 0 }

/** None of them is too long by itself. */
const manyLists = Object.fromEntries(many(many({}, 9000), 40).map((rows, key) => [key, rows]))

test.each<[cut: string, table: object]>([
  ['maps', { scenes: many({}) }],
  ['walls', { walls: many({ id: '', x1: 0, y1: 0, x2: 0, y2: 0 }) }],
  ['tokens', { tokens: [{ ...TOKEN, id: 'x'.repeat(1e6) }] }],
  ['tokens', { scenes: many({ id: '', tokens: many(TOKEN, 7000) }, 40) }],
  [
    'creatures in the fight',
    { encounter: { combatants: many({ id: '', kind: 'pc', seatId: '' }) } },
  ],
  ['creatures of its own', { customMonsters: many({ key: 'a', name: 'a' }) }],
  ['names for things', { labels: Object.fromEntries(many('a').map((name, key) => [key, name])) }],
  [
    'entries of its sheets',
    { seats: [{ token: 'a', characters: { own: { lists: { a: many({}) } } } }] },
  ],
  [
    'tags',
    { seats: [{ token: 'a', characters: { own: { lists: { a: [{ tags: many({}) }] } } } }] },
  ],
  [
    'entries of its sheets',
    { setAside: [{ token: 'a', characters: { own: { lists: manyLists } } }] },
  ],
  ['entries of its sheets', { log: [JSON.parse(`${'['.repeat(20_000)}${']'.repeat(20_000)}`)] }],
])('a file that would hold everybody up leaves some of its %s behind', (what, table) => {
  const data = written(exportTable(playedRoom()))
  const { room, cut } = restored({ ...data, table: { ...data.table, ...table } })
  expect(cut).toEqual([what])
  expect(JSON.stringify(serialise(room)).length).toBeLessThan(6_000_000)
})

test('names and creatures of one’s own are no longer than play allows', () => {
  const data = written(exportTable(playedRoom()))
  const long = 'x'.repeat(900_000)
  const seats = [{ token: 'a', characters: { own: { name: long } } }]
  const customMonsters = [{ name: 'Eel', traits: many({ text: long }, 3) }]
  const party = { shop: { name: long } }
  const { room } = restored({ ...data, table: { ...data.table, seats, customMonsters, party } })
  expect(JSON.stringify(serialise(room)).length).toBeLessThan(50_000)
})
