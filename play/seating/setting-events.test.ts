import { afterAll, beforeAll, expect, test } from 'vitest'
import { TERMS } from '../../ground/language/terms.ts'
import { openTables, type Tables } from '../../tests/open-tables.ts'
import type { Player } from '../../tests/player.ts'
import { takeUpPacks } from '../packs/take-up.ts'

let tables: Tables
let host: Player
let player: Player

beforeAll(async () => {
  tables = await openTables()
  tables.signIn({ tier: 'ultimate' })
  host = await tables.sitDown('Ann', { roomId: 'keep', gameName: 'The Keep' })
  player = await tables.sitDown('Bo', { roomId: 'keep' })
})
afterAll(() => tables.close())

/** Settings, what the log says of them, and the refusal that ended them. */
const CHANGES: [Record<string, unknown>, string[], string?][] = [
  [{ systemId: 'fantasy-d20', name: ' The Keep ', shareContent: false }, ['stopped sharing']],
  [{ systemId: 'kessary' }, ['switched the game system to Kessary']],
  [{ systemId: 'chess' }, [], 'That game system isn’t installed on this server.'],
  [{ password: 'open' }, ['set a new table password']],
  [{ password: null }, ['removed the table password']],
  [{ name: 'The Cellar', maxPlayers: 0 }, ['renamed the game to The Cellar'], 'A table seats'],
  [{ name: TERMS[0]?.term }, [], 'That game name can’t be used here.'],
  [{ maxPlayers: 64.4 }, ['set this table to seat 64']],
  [{ maxPlayers: '' }, ['as many players as it can take']],
  [{ shared: ['book'] }, [], 'Turn on sharing first.'],
  [{ shareContent: true, shared: ['book'] }, ['sharing their content', 'took their content back']],
  [{ listed: false }, ['hidden from the server browser']],
]

test('each setting that changes is said to the table, up to the first that can’t be had', async () => {
  const room = tables.rooms.get('keep')
  for (const [settings, said, refusal] of CHANGES) {
    const before = room?.log.length
    const answer = await host.ask('room:update', settings)
    const words = room?.log.slice(before).map((entry) => ('text' in entry ? entry.text : ''))
    expect(words, JSON.stringify(settings)).toEqual(
      said.map((part) => expect.stringContaining(part)),
    )
    if (refusal) expect(answer.error).toMatch(refusal)
    else expect(answer).toMatchObject({ ok: true, room: { id: 'keep' } })
  }
  expect(room).toMatchObject({ name: 'The Cellar', listed: false, maxPlayers: null })
})

test('what was changed before a refusal comes with the next view, but other rules come at once', async () => {
  const named = (name: string) => player.until(() => player.last('room')?.name === name)
  await host.ask('room:update', { name: 'The Attic' })
  await named('The Attic')
  const refused = await host.ask('room:update', { name: 'The Loft', maxPlayers: 0 })
  expect(refused.error).toMatch('A table seats')
  await player.ask('games:list')
  expect(player.last('room')?.name).toBe('The Attic')
  await host.ask('room:update', { systemId: 'srd-5-2', maxPlayers: 0 })
  await named('The Loft')
})

test('of two passwords set in a row the later one counts', async () => {
  const set = (password: string | null) => host.ask('room:update', { password })
  await Promise.all([set('open'), set(null)])
  expect(tables.rooms.get('keep')?.password).toBeNull()
})

test('with another game system its coins reach every page', async () => {
  const coins = () => player.last('party:loot')?.coins.map(({ field }) => field)
  await host.ask('room:update', { systemId: 'fantasy-d20' })
  await player.until(() => coins()?.includes('gold') === true)
  await host.ask('room:update', { systemId: 'srd-5-2' })
  await player.until(() => coins()?.includes('gp') === true)
})

test.each([
  ['its own game once that loads again', null, 'kessary'],
  ['the one that its GM chose meanwhile', 'fantasy-d20', 'fantasy-d20'],
  ['the one that stood in for it, where its GM chose to stay with that', 'srd-5-2', 'srd-5-2'],
])('a table that waits for its own game plays %s', async (_which, chosen, played) => {
  const room = tables.rooms.get('keep')
  if (!room) throw new Error('the table is gone')
  // A new line may say as much as the one before.
  host = await tables.sitDown('Ann', { roomId: 'keep', token: host.token })
  Object.assign(room, { systemId: 'srd-5-2', awaitedSystem: 'kessary' })
  if (chosen) await host.ask('room:update', { systemId: chosen })
  takeUpPacks(tables.core, { packs: [], failures: [], changed: [], added: ['kessary'] })
  expect(room).toMatchObject({ systemId: played, awaitedSystem: null })
})

test('the table’s settings are its host’s alone, and a colour is everybody’s own', async () => {
  const settings = { name: 'Mine' }
  expect(await player.ask('room:update', settings)).toEqual({
    error: 'Only the GM can change the table.',
  })
  await host.ask('gm:cogm', { seatId: player.reply.you.id, on: true })
  expect(await player.ask('room:update', settings)).toEqual({
    error: 'Only the table’s host can change its settings.',
  })
  expect(await player.ask('seat:color', { color: 'green' })).toEqual({
    error: 'That is not a colour.',
  })
  expect(await player.ask('seat:color', { color: '#00FF00' })).toEqual({
    ok: true,
    color: '#00FF00',
  })
  await host.until(() => JSON.stringify(host.last('players')).includes('#00FF00'))
})
