// Whatever a page sends, in whatever field, from whoever: the server answers in words and plays on.
import { mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Socket } from 'socket.io-client'
import { afterAll, beforeAll, expect, test } from 'vitest'
import WebSocket from 'ws'
import { fileFor } from '../ground/files/file-names.ts'
import { isRecord, list } from '../ground/input/read.ts'
import { deserialise } from '../play/store/deserialise.ts'
import { serialise } from '../play/store/serialise.ts'
import { UNANSWERED } from '../protocol/index.ts'
import { type GameServer, removeData, startServer } from './game-server.ts'
import { PAYLOADS, playedTable, tokenOf } from './payloads.ts'
import { connect, sitDown } from './player.ts'

const JUNK = [null, '__proto__', '9'.repeat(2000), -1e308, [[null]], { toString: 1, length: -1 }]
/** What one connection may send before it is told to slow down, its join counted. */
const BURST = 19

const data = mkdtempSync(join(tmpdir(), 'junk-'))
const played = serialise(playedTable('?'))
const EVENTS = Object.entries(PAYLOADS).filter(([event]) => event !== 'join')
const PEOPLE = ['Ann', 'Bo'] as const

let server: GameServer
beforeAll(async () => {
  mkdirSync(join(data, 'tables'))
  for (const [event] of EVENTS) {
    for (const name of PEOPLE) {
      const id = `${name} ${event}`
      writeFileSync(fileFor(join(data, 'tables'), id), JSON.stringify({ ...played, id }))
    }
  }
  server = await startServer({ data })
})
afterAll(async () => {
  await server.stop()
  removeData(server)
})

/** Junk in the place of the payload, then of each thing in it. */
function* spoilt(payload: unknown): Generator<unknown> {
  yield* JUNK
  const fields = isRecord(payload) ? Object.entries(payload) : list(payload).slice(0, 1).entries()
  for (const [key, value] of fields) {
    for (const junk of spoilt(value)) {
      yield Array.isArray(payload) ? [junk] : { ...Object(payload), [key]: junk }
    }
  }
}

/** What is wrong with an answer; null for a result, or a refusal in words. */
function fault(answer: unknown): string | null {
  if (!isRecord(answer)) return `answered ${JSON.stringify(answer)}`
  if (!('error' in answer)) return null
  const said = isRecord(answer.error) ? answer.error.message : answer.error
  if (typeof said !== 'string' || said.trim() === '') return 'refused without a word'
  return said === 'Something went wrong on our end.' ? 'failed' : null
}

/** Sends it all, and answers how often it was refused. Every connection is good for one burst. */
async function sendAll(
  event: string,
  junk: unknown[],
  open: () => Promise<{ socket: Socket }>,
): Promise<number> {
  let refusals = 0
  for (let from = 0; from < junk.length; from += BURST) {
    const { socket } = await open()
    const ask = (name: string, payload: unknown): Promise<unknown> =>
      socket.timeout(15_000).emitWithAck(name, payload)
    const burst = junk.slice(from, from + BURST)
    if (UNANSWERED.has(event)) for (const payload of burst) socket.emit(event, payload)
    else {
      const answers = await Promise.all(burst.map((payload) => ask(event, payload)))
      expect(answers.map(fault).filter(Boolean), event).toEqual([])
      refusals += answers.filter((answer) => isRecord(answer) && 'error' in answer).length
    }
    // Answered after everything before it.
    await ask('gm:party', {})
    socket.disconnect()
  }
  return refusals
}

const asFile = (table: object) => JSON.parse(JSON.stringify(table))

test('packets that hold nothing, or no packet at all, end no more than their own line', async () => {
  const address = `ws://127.0.0.1:${server.port}/socket.io/?EIO=4&transport=websocket`
  for (const packet of ['4', '', '4\n', '42', '451-', '9', Buffer.alloc(0)]) {
    const line = new WebSocket(address)
    await new Promise((open) => line.once('message', open))
    line.send('40')
    await new Promise((joined) => line.once('message', joined))
    const closed = new Promise((resolve) => line.once('close', resolve))
    line.send(packet)
    line.close()
    await closed
  }
  const { socket } = await sitDown(server.url, 'Cy', { roomId: 'after the packets' })
  socket.disconnect()
})

test('a fault that nobody caught is written down, and everybody plays on', async () => {
  const faulty = `process.on('message', (what) => {
    if (what === 'throw') setImmediate(() => { throw new Error('thrown') })
    if (what === 'reject') Promise.reject(new Error('rejected'))
  })`
  const node = [
    '--import',
    `data:text/javascript,${encodeURIComponent(faulty)}`,
    'build/server/start.js',
  ]
  const own = await startServer({ node })
  const { ask } = await sitDown(own.url, 'Di')
  for (const what of ['throw', 'reject']) own.child.send(what)
  await expect.poll(own.printed).toMatch(/Something failed: Error: thrown/)
  await expect.poll(own.printed).toMatch(/Something failed: Error: rejected/)
  expect(await ask('gm:party')).toHaveProperty('party')
  expect(await own.stop()).toBe(0)
  removeData(own)
})

test('a stranger is refused whatever it sends, and joins or reads why not', async () => {
  const open = async () => ({ socket: connect(server.url) })
  for (const [event, payload] of EVENTS) {
    const refusals = await sendAll(event, [payload, ...JUNK], open)
    const isRefused = event !== 'games:list' && !UNANSWERED.has(event)
    expect(refusals, event).toBe(isRefused ? JUNK.length + 1 : 0)
  }
  await sendAll('join', [...spoilt(PAYLOADS.join)], open)
})

test('junk in any field of any event from a GM or a player leaves a sound table, and the same one where it is refused', async () => {
  const refused = new Set<string>()
  for (const [event, payload] of EVENTS) {
    for (const name of PEOPLE) {
      const junk = [...spoilt(payload)]
      const roomId = `${name} ${event}`
      const open = () =>
        sitDown(server.url, name, { roomId, color: '#c9a227', token: tokenOf(name) })
      if ((await sendAll(event, junk, open)) === junk.length) refused.add(roomId)
    }
  }
  expect(await server.stop()).toBe(0)
  expect(server.printed()).not.toMatch(/failed|Could not/)

  for (const id of EVENTS.flatMap(([event]) => PEOPLE.map((name) => `${name} ${event}`))) {
    const saved = JSON.parse(readFileSync(fileFor(join(data, 'tables'), id), 'utf8'))
    const { savedAt } = saved
    if (refused.has(id)) expect(saved).toEqual(asFile({ ...played, id, savedAt }))
    // The next start would leave out whatever doesn't have the right shape.
    expect(asFile({ ...serialise(deserialise(saved)), savedAt }), id).toEqual(saved)
  }
})
