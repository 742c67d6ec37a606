import { mkdirSync, mkdtempSync, readdirSync, readFileSync, watch, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { expect, test } from 'vitest'
import { fileFor } from '../ground/files/file-names.ts'
import { playedRoom } from '../play/store/fixtures/played-room.ts'
import { serialise } from '../play/store/serialise.ts'
import { type GameServer, removeData, startServer } from './game-server.ts'
import { newToken, type Player, sitDown } from './player.ts'

const KILLS = 20
const TABLES = ['Dragon Keep', 'Harbour']
const PEOPLE = ['Ada', 'Bram', 'Cleo', 'Dov'].map((name, place) => ({
  name,
  token: newToken(),
  roomId: TABLES[place % TABLES.length] ?? '',
}))

const data = mkdtempSync(join(tmpdir(), 'crash-'))
const tables = join(data, 'tables')

/** So much to write that a kill can strike in the middle of it. */
function longPlayed(id: string): string {
  const room = { ...playedRoom(id), password: null, log: [] }
  room.customMonsters = Array.from({ length: 1500 }, () => room.customMonsters).flat()
  return JSON.stringify(serialise(room), null, 1)
}

function savedLog(id: string): { id: string }[] {
  return JSON.parse(readFileSync(fileFor(tables, id), 'utf8')).log
}

/** Everybody talks and rolls until the server is gone. */
async function playUntil(killed: Promise<void>, players: Player[]): Promise<void> {
  let over = false
  killed.then(() => {
    over = true
  })
  for (let turn = 1; !over; turn++) {
    for (const player of players) {
      if (turn % 2) player.say('chat', { text: `I take step ${turn}.` })
      else player.say('roll', { formula: '2d6+1', label: `Try ${turn}` })
    }
    await new Promise((resolve) => setTimeout(resolve, 40))
  }
}

/** Every other time in the middle of writing one of the tables, else after a while that is never the same. */
async function kill(server: GameServer, round: number): Promise<void> {
  if (round % 2) await writing(TABLES[round % 4 === 1 ? 0 : 1] ?? '')
  else await new Promise((resolve) => setTimeout(resolve, round * 50))
  await server.kill()
}

function writing(id: string): Promise<void> {
  const unfinished = `${basename(fileFor(tables, id))}.`
  return new Promise((resolve) => {
    const watcher = watch(tables, (_event, file) => {
      if (!file?.startsWith(unfinished)) return
      watcher.close()
      resolve()
    })
  })
}

async function sitAll(server: GameServer): Promise<Player[]> {
  const players: Player[] = []
  for (const { name, ...who } of PEOPLE) players.push(await sitDown(server.url, name, who))
  return players
}

test('a server killed twenty times in the middle of play starts with every table as last saved', async () => {
  mkdirSync(tables)
  for (const id of TABLES) writeFileSync(fileFor(tables, id), longPlayed(id))
  const first = await startServer({ data })
  await sitAll(first)
  await first.stop()

  for (let round = 0; round < KILLS; round++) {
    const saved = new Map(TABLES.map((id) => [id, savedLog(id)]))
    const server = await startServer({ data })
    const players = await sitAll(server)
    for (const { reply } of players) {
      expect(reply.history).toEqual(saved.get(reply.roomId)?.slice(-50))
    }
    const killed = kill(server, round)
    await playUntil(killed, players)

    for (const [place, id] of TABLES.entries()) {
      // What was saved now was said, in that order and without a gap.
      const heard = players[place]?.lines() ?? []
      const said = [...(saved.get(id) ?? []), ...heard].map((line) => line.id)
      const kept = savedLog(id).map((line) => line.id)
      const from = said.indexOf(kept[0] ?? '')
      expect(kept).toEqual(said.slice(from, from + kept.length))
    }
    for (const player of players) player.close()
  }
  for (const id of TABLES) expect(savedLog(id).length).toBeGreaterThan(50)
  const last = await startServer({ data })
  await last.stop()
  expect(readdirSync(tables)).toEqual(TABLES.map((id) => basename(fileFor(tables, id))))
  removeData({ data })
})
