import fs, {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { fileFor, folderFor } from '../../ground/files/file-names.ts'
import { playedRoom } from './fixtures/played-room.ts'
import { serialise } from './serialise.ts'
import { makeStore } from './store.ts'

let dir: string
let store: ReturnType<typeof makeStore>

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockReturnValue()
  dir = join(mkdtempSync(join(tmpdir(), 'store-')), 'tables')
  store = makeStore(dir)
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  rmSync(join(dir, '..'), { recursive: true })
})

const errors = () => vi.mocked(console.error).mock.calls.join('\n')

it('a table comes back whole, with nobody connected and nothing playing', () => {
  const room = playedRoom()
  store.saveTable(room)
  store.flushAll()
  const loaded = makeStore(dir).loadTable(room.id)
  const [ann, bo, cy] = [...room.seats.values()]
  const di = room.setAside.get('token-of-Di')
  const gone = { socketId: null, tier: 'guest' }
  const portrait = (file: string) => expect.objectContaining({ file, type: 'image/jpeg' })
  expect(loaded).toEqual({
    ...room,
    savedAt: expect.any(Number),
    liveSince: expect.any(Number),
    music: { tracks: room.music?.tracks, now: null },
    wrongGuesses: [],
    lockedUntil: 0,
    seats: new Map([
      [ann?.token, { ...ann, ...gone, portrait: portrait('token-3c-dd.jpg') }],
      [bo?.token, { ...bo, ...gone }],
      [cy?.token, { ...cy, ...gone }],
    ]),
    setAside: new Map([[di?.token, { ...di, ...gone, portrait: portrait('token-4d-cc.jpg') }]]),
  })
  expect(readFileSync(fileFor(dir, room.id), 'utf8')).not.toContain('a-connection')
})

it('a burst of changes is one write, a moment after the first of them', () => {
  const room = playedRoom()
  const file = fileFor(dir, room.id)
  for (let change = 0; change < 7; change++) {
    room.name = `Change ${change}`
    store.saveTable(room)
    vi.advanceTimersByTime(100)
  }
  expect(existsSync(file)).toBe(false)
  vi.advanceTimersByTime(50)
  expect(JSON.parse(readFileSync(file, 'utf8')).name).toBe('Change 6')
})

describe('a write that fails', () => {
  it('is tried again until it works, and until then the table is read from memory', () => {
    const room = playedRoom()
    writeFileSync(dir, 'a file where the folder should be')
    store.saveTable(room)
    vi.advanceTimersByTime(1000)
    expect(errors()).toContain('Could not save table "Dragon Keep"')
    expect(store.flushAll()).toEqual([room.id])
    expect(store.loadTable(room.id)?.name).toBe('The Keep')

    rmSync(dir)
    vi.advanceTimersByTime(5000)
    expect(makeStore(dir).loadTable(room.id)?.name).toBe('The Keep')
    expect(store.flushAll()).toEqual([])
  })

  it('is told once, as soon as somebody is there to hear it, and again the next time', () => {
    const room = playedRoom()
    const tell = vi.fn(() => true).mockReturnValueOnce(false)
    store.onTrouble(tell)
    for (const times of [2, 3]) {
      writeFileSync(dir, 'a file where the folder should be')
      store.saveTable(room)
      vi.advanceTimersByTime(60_000)
      expect(tell).toHaveBeenCalledTimes(times)
      rmSync(dir)
      vi.advanceTimersByTime(5000)
      rmSync(dir, { recursive: true })
    }
    expect(vi.mocked(console.error)).toHaveBeenCalledTimes(2)
  })

  it('doesn’t keep the other tables from being written', () => {
    const [first, second] = [playedRoom('one'), playedRoom('two')]
    mkdirSync(`${fileFor(dir, 'one')}.${process.pid}.tmp`, { recursive: true })
    store.saveTable(first)
    store.saveTable(second)
    store.flushAll()
    expect(makeStore(dir).loadTable('two')).not.toBeNull()
  })
})

it.each([
  ['broken JSON', '{"id": "Dragon Keep", "seats": ['],
  ['no table', '[]'],
  ['seats that are no list', '{"id": "Dragon Keep", "seats": {"one": {"token": "of a hero"}}}'],
  ['a seat that is none', '{"id": "Dragon Keep", "seats": [null]}'],
])('a file with %s is set aside, never overwritten', (_, text) => {
  const room = playedRoom()
  const file = fileFor(dir, room.id)
  mkdirSync(dir)
  writeFileSync(file, text)
  expect(store.loadTable(room.id)).toBeNull()
  store.saveTable(room)
  store.flushAll()
  const kept = readdirSync(dir).find((name) => name.includes('.json.unreadable-')) ?? ''
  expect(readFileSync(join(dir, kept), 'utf8')).toBe(text)
  expect(errors()).toContain(`Kept it as ${kept}.`)
  expect(store.loadTable(room.id)?.name).toBe('The Keep')
})

/** As a virus scanner does on Windows. */
function hold(what: 'readFileSync' | 'renameSync') {
  const held = vi.spyOn(fs, what).mockImplementation(() => {
    throw Object.assign(new Error('held'), { code: 'EPERM' })
  })
  syncBuiltinESMExports()
  return function letGo() {
    held.mockRestore()
    syncBuiltinESMExports()
  }
}

it('a table whose file another program holds is neither missing nor set aside', () => {
  const room = playedRoom()
  store.saveTable(room)
  store.flushAll()
  const later = makeStore(dir)
  const letGo = hold('readFileSync')
  try {
    expect(() => later.loadTable(room.id)).toThrow('held')
  } finally {
    letGo()
  }
  expect(later.loadTable(room.id)?.name).toBe('The Keep')
})

it('it is saved once the other program lets go, and nobody is told unless that takes long', () => {
  const told = vi.fn(() => true)
  store.onTrouble(told)
  const room = playedRoom()
  store.saveTable(room)
  let letGo = hold('renameSync')
  vi.advanceTimersByTime(5000)
  expect(store.isAnyHeld()).toBe(true)
  letGo()
  vi.advanceTimersByTime(1000)
  expect(store.isAnyHeld()).toBe(false)
  expect(store.loadTable(room.id)?.name).toBe('The Keep')
  expect(told).not.toHaveBeenCalled()

  store.saveTable(room)
  letGo = hold('renameSync')
  vi.advanceTimersByTime(15_000)
  letGo()
  expect(told).toHaveBeenCalledOnce()
})

it('a file that belongs to another table is neither loaded, overwritten nor deleted', () => {
  const text = '{"id": "another with the same hash"}'
  const file = fileFor(dir, 'Dragon Keep')
  mkdirSync(folderFor(dir, 'Dragon Keep'), { recursive: true })
  writeFileSync(file, text)
  expect(store.loadTable('Dragon Keep')).toBeNull()
  store.saveTable(playedRoom())
  store.flushAll()
  store.deleteTable('Dragon Keep')
  expect(readFileSync(file, 'utf8')).toBe(text)
  expect(existsSync(folderFor(dir, 'Dragon Keep'))).toBe(true)
})

it('a deleted table leaves nothing, not even a write that was due', () => {
  const room = playedRoom()
  store.saveTable(room)
  store.flushAll()
  mkdirSync(folderFor(dir, room.id))
  writeFileSync(join(folderFor(dir, room.id), 'map-1.png'), '')
  store.saveTable(room)
  store.deleteTable(room.id)
  vi.advanceTimersByTime(1000)
  expect(readdirSync(dir)).toEqual([])
  expect(() => store.deleteTable('never saved')).not.toThrow()
})

it('a slip in a file edited by hand costs no more than itself', () => {
  const room = playedRoom()
  mkdirSync(dir)
  const loaded = (saved: object) => {
    writeFileSync(fileFor(dir, room.id), JSON.stringify(saved))
    return serialise(store.loadTable(room.id) ?? expect.fail())
  }
  const whole = loaded(serialise(room))
  const edited = JSON.parse(JSON.stringify(whole))
  const { walls, tokens, lights, log, customMonsters, scenes } = edited
  for (const list of [walls, tokens, lights, log, customMonsters, scenes[1].walls]) {
    list.unshift(null, 'x', { id: 'half' })
  }
  edited.encounter.combatants.push(null)
  edited.party.shop.stock = [null]
  edited.seats[1].characters['ember-coast'].attributes.dex = '12'
  expect(loaded(edited)).toEqual({
    ...whole,
    savedAt: expect.any(Number),
    // Its place in the list may be another's now.
    encounter: { ...whole.encounter, turn: -1 },
  })
})

it('a save from an older version takes its defaults', () => {
  mkdirSync(dir)
  const party = { purse: [], loot: null, shop: { open: true, stock: 5 } }
  const wall = { id: 'w', x1: 0, y1: 0, x2: 1, y2: 1 }
  const token = { id: 't', label: 'Owl', color: '#d4a932', x: 0.5, y: 0.5, seatId: 'id-Bo' }
  const encounter = { round: 1 }
  const thrown = { id: 'l', at: 5, type: 'roll', label: 'Bite', total: 9, dice: [] }
  const bite = { ...thrown, from: 'Ada', fromId: 'id-Ada', color: '#d4a932', formula: '9' }
  const lock = { ...thrown, who: 'Bo', seatId: 'id-Bo', notation: '9', text: 'Bo picks the lock.' }
  const saved = {
    id: 'old',
    createdAt: 5,
    banned: ['rude'],
    encounter,
    party,
    walls: [wall],
    tokens: [token],
    log: [bite, lock],
  }
  writeFileSync(fileFor(dir, 'old'), JSON.stringify(saved))
  expect(store.loadTable('old')).toMatchObject({
    name: 'old',
    listed: true,
    savedAt: 5,
    fog: true,
    encounter: null,
    scenes: null,
    grid: { squares: 20, feet: 5, show: true },
    banned: new Map([['rude', expect.objectContaining({ until: null })]]),
    party: { purse: {}, loot: [], shop: { open: true, name: '', stock: [] } },
    walls: [{ ...wall, door: false, open: false }],
    tokens: [{ ...token, size: 1, elevation: 0, art: null }],
    log: [
      { ...bite, secret: false },
      { ...lock, from: 'Bo', formula: '9' },
    ],
  })
})
