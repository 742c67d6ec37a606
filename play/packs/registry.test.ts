import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Server } from 'socket.io'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { hold } from '../../ground/files/fixtures/hold.ts'
import type { TableIo } from '../core.ts'
import { sit } from '../map/fixtures/table.ts'
import { emptyRoom } from '../tables/room.ts'
import { makePacks, type PackRegistry, tellGMsAboutPacks, whyUnloaded } from './registry.ts'

let home: string
let played: Set<string>
let packs: PackRegistry

beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'packs-'))
  for (const folder of ['built-in', 'yours']) mkdirSync(join(home, folder))
  write('built-in/chess', { name: 'Chess' })
  write('yours/harbour', { name: 'Harbour' })
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(console, 'log').mockReturnValue()
  played = new Set()
  packs = makePacks({ builtIn: join(home, 'built-in'), yours: join(home, 'yours') }, () => played)
  packs.reloadPacks()
})
afterEach(() => {
  rmSync(home, { recursive: true })
  vi.restoreAllMocks()
})

const fileOf = (pack: string) => join(home, `${pack}.system.json`)

function write(pack: string, game: object | string): void {
  const id = pack.split('/')[1]
  const whole = { id, version: '1.0.0', attributes: [{ key: 'wit', name: 'Wit' }], ...Object(game) }
  writeFileSync(fileOf(pack), typeof game === 'string' ? game : JSON.stringify(whole))
}

const loaded = () => packs.state().packs.map(({ id, name, source }) => `${id}: ${name} (${source})`)

test('a file that breaks keeps its last good version, and one that goes only while somebody plays it', () => {
  const text = packs.textOf(packs.state().packs[1] ?? expect.fail())
  write('yours/harbour', '{"id": "harbour",')
  expect(packs.reloadPacks()).toMatchObject({
    failures: [{ file: 'harbour.system.json', keptLastGood: 'harbour' }],
    changed: [],
  })
  expect(loaded()).toEqual(['chess: Chess (built-in)', 'harbour: Harbour (yours)'])
  expect(packs.textOf(packs.packFor('harbour') ?? expect.fail())).toBe(text)

  rmSync(fileOf('yours/harbour'))
  played.add('harbour')
  packs.reloadPacks()
  expect(loaded()).toHaveLength(2)
  played.clear()
  packs.reloadPacks()
  expect(loaded()).toEqual(['chess: Chess (built-in)'])
})

test.each([
  ['{"id": "isles",, "name": "Isles"}', 16],
  ['\uFEFF{"id": "isles"}', 1],
])('why a game doesn’t load is told of its file, whatever that is called: %j', (text, column) => {
  write('yours/My Isles', text)
  packs.reloadPacks()
  expect(whyUnloaded(packs.state(), 'isles')).toContain(
    `My Isles.system.json has 1 problem (line 1, column ${column}): `,
  )
})

test('a game whose file another program holds for a moment is there all the same', () => {
  write('yours/isles', { name: 'Isles' })
  hold(fileOf('yours/isles'), 2)
  packs.reloadPacks()
  expect(loaded()).toContain('isles: Isles (yours)')
})

test('a reload leaves alone what nobody has changed', () => {
  const before = packs.state().packs
  write('yours/harbour', { name: 'New Harbour' })
  expect(packs.reloadPacks()).toMatchObject({ changed: ['harbour'], added: [] })
  const after = packs.state().packs
  expect(after.map((pack, at) => pack === before[at])).toEqual([true, false])
  expect(packs.textOf(after[1] ?? expect.fail())).toContain('New Harbour')
})

test('somebody’s own game never takes the place of one that comes with the program', () => {
  write('yours/mine', { id: 'chess', name: 'My chess' })
  const { failures } = packs.reloadPacks()
  expect(loaded()).toEqual(['chess: Chess (built-in)', 'harbour: Harbour (yours)'])
  expect(failures).toMatchObject([
    {
      where: fileOf('yours/mine'),
      problems: [{ message: expect.stringMatching(/^"chess" is already the id of a game system/) }],
    },
  ])
})

test('a copy that somebody keeps beside a game isn’t played in its place, nor after a slip in the game', () => {
  write('yours/harbour - Copy', { id: 'harbour', name: 'Old Harbour' })
  packs.reloadPacks()
  expect(loaded()).toContain('harbour: Harbour (yours)')
  write('yours/harbour', '{"id": "harbour",')
  expect(packs.reloadPacks()).toMatchObject({ changed: [] })
  expect(loaded()).toContain('harbour: Harbour (yours)')
  write('yours/harbour', { name: 'New Harbour' })
  packs.reloadPacks()
  expect(loaded()).toContain('harbour: New Harbour (yours)')
})

test('creatures lie beside their game, and a broken list costs nothing but them', () => {
  const creatures = join(home, 'yours', 'harbour.bestiary.json')
  const harbour = () => {
    packs.reloadPacks()
    return packs.bestiaryFor(packs.packFor('harbour'))
  }
  expect(harbour()).toEqual([])
  expect(console.error).not.toHaveBeenCalled()
  writeFileSync(creatures, '{"creatures":[{"key":"gull","name":"Gull","actions":7},{"ac":3},null]}')
  expect(harbour()).toMatchObject([{ key: 'gull', name: 'Gull', ac: 10, actions: [] }])
  expect(console.error).toHaveBeenCalledWith(
    '  harbour.bestiary.json: left out 2 without a key or a name.',
  )
  writeFileSync(creatures, '{"creatures":')
  expect(harbour()).toEqual([])
  expect(console.error).toHaveBeenCalledWith(expect.stringMatching(/^ {2}Could not read harbour/))
})

test('the GM alone reads what became of the table’s game', () => {
  const sent: unknown[] = []
  const io: TableIo = new Server()
  vi.spyOn(io.of('/').adapter, 'broadcast').mockImplementation(({ data }, { rooms }) => {
    sent.push([...rooms, data[1].text])
  })
  const rooms = new Map(
    ['harbour', 'chess'].map((systemId) => [systemId, { ...emptyRoom(systemId), systemId }]),
  )
  for (const room of rooms.values()) {
    sit(room, 'Ann', { isGM: true, socketId: `GM of ${room.id}` })
    sit(room, 'Bo', { socketId: 'player' })
  }
  const reload = () => tellGMsAboutPacks({ io, rooms, packFor: packs.packFor }, packs.reloadPacks())
  reload()
  write('yours/harbour', { name: 'New Harbour' })
  reload()
  write('yours/harbour', '{\n  "id": "harbour",\n  "name": 5\n')
  reload()
  expect(sent).toEqual([
    [
      'GM of harbour',
      'The rules for New Harbour were updated. Characters recalculate as they are next opened; refresh to see the new sheet everywhere.',
    ],
    [
      'GM of harbour',
      expect.stringMatching(
        /^harbour\.system\.json was saved with 1 problem \(line 4, column 1\): .+ This table is still using the last version that worked\.$/,
      ),
    ],
  ])
})

test('a saved file is taken up while the server runs', async () => {
  const reloaded = vi.fn()
  const watch = packs.watch(reloaded)
  write('yours/islands', { name: 'Islands' })
  await vi.waitFor(() => expect(reloaded).toHaveBeenCalled())
  expect(loaded()).toContain('islands: Islands (yours)')
  expect(console.log).toHaveBeenCalledWith(
    '  Rulesets: reloaded after a save (islands.system.json) — new: islands',
  )
  watch.stop()
})
