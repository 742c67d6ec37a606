import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { type Ask, asking } from '../../ground/http/fixtures/asking.ts'
import { openTables, type Tables } from '../../tests/open-tables.ts'
import { newToken, type Player, tryJoin } from '../../tests/player.ts'
import { mountOwnGames } from './own-games.ts'

let tables: Tables
let ask: Ask
beforeAll(async () => {
  tables = await openTables()
  tables.signIn({ tier: 'ultimate' })
})
beforeEach(async () => {
  ask = await asking((_routes, app) => mountOwnGames(app, tables.core))
})
afterAll(() => tables.close())

const idOf = ({ reply }: Player) => reply.you.id

/** Comes to a game as a page on this very computer does. */
async function come(roomId: string, name: string, token = newToken()) {
  await ask('/api/editor/seat', { id: roomId, name, code: token })
  const { answer } = await tryJoin(tables.url, { roomId, name, token })
  return 'error' in answer ? answer.error : answer.you
}

async function goHome(...players: Player[]): Promise<void> {
  for (const player of players) player.close()
  const isHere = () =>
    players.some(({ reply, token }) => tables.rooms.get(reply.roomId)?.seats.get(token)?.socketId)
  await expect.poll(isHere).toBe(false)
}

test('whoever owns the computer leads their game again, also after they sat there as somebody new', async () => {
  const game = { roomId: 'salt', password: 'brine' }
  const ada = await tables.sitDown('Ada', game)
  expect(await come('salt', 'Ada')).toMatchObject({ code: 'password' })
  const guest = await tables.sitDown('Ada anew', game)
  await goHome(ada, guest)
  expect(await come('salt', 'ada', guest.token)).toMatchObject({ id: idOf(ada), isGM: true })
  const room = tables.rooms.get('salt') ?? expect.fail()
  expect([...room.seats.values()].map(({ name }) => name)).toEqual(['ada', 'Ada anew'])
})

test('a friend who leads a game here keeps it, whoever comes to play', async () => {
  const max = await tables.sitDown('Max', { roomId: 'duel' })
  const bo = await tables.sitDown('Bo', { roomId: 'duel' })
  await max.ask('gm:moderate', { action: 'ban', seatId: idOf(bo) })
  await goHome(max)
  expect(await come('duel', 'Ada')).toMatchObject({ isGM: false })
  expect(await come('duel', 'Max', bo.token)).toMatchObject({ code: 'removed' })
  const again = await tables.sitDown('Max', { roomId: 'duel', token: max.token })
  expect(again.reply.you).toMatchObject({ id: idOf(max), isGM: true })
})

test('games that nobody plays now are listed after the others, also those that no list names', async () => {
  const host = (roomId: string, listed = true) => tables.sitDown('Ada', { roomId, listed })
  await goHome(await host('cellar'))
  tables.core.flushAll()
  tables.rooms.delete('cellar')
  await host('attic', false)
  const { answer } = await ask('/api/editor/games')
  const { games, listed } = Object(answer)
  expect(games.slice(0, listed)).toEqual(tables.core.gamesList())
  expect(games.slice(listed)).toMatchObject([
    { id: 'attic', gm: 'Ada', players: 1, online: 1 },
    { id: 'cellar', gm: 'Ada', players: 1, online: 0 },
  ])
})
