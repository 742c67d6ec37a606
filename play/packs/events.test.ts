import { expect, test } from 'vitest'
import { record } from '../../ground/input/read.ts'
import { MAX_FRAME_BYTES } from '../../protocol/relay/frames.ts'
import { servePages } from '../encounter/fixtures/pages.ts'
import { play } from '../encounter/fixtures/play.ts'
import { registerRulesEvent } from './events.ts'

test('rules come whole and in pieces that a relay carries, also when the GM saves others meanwhile', async () => {
  const { core, room, sit } = play()
  const seat = sit('Ann')
  const before = core.packFor(room.systemId)
  if (!before) throw new Error('There are no rules.')
  // Signs that take up most, and more of them than fit into one piece.
  const texts = new Map([[before, '“Öl”\n'.repeat(50_000)]])
  let rules = before
  const served = await servePages(core.io, (connection) => {
    registerRulesEvent(connection, {
      packFor: () => rules,
      packText: (pack) => texts.get(pack) ?? '',
    })
    Object.assign(connection, { room, seat })
    seat.socketId = connection.id
  })
  const page = served.open('Ann')
  let [text, length, pieces] = ['', 1, 0]
  while (text.length < length) {
    const piece = record(await page.ask('games:rules', { from: text.length }))
    expect(Buffer.byteLength(JSON.stringify(piece))).toBeLessThan(MAX_FRAME_BYTES - 1000)
    text = text.slice(0, Number(piece.from)) + String(piece.text)
    length = Number(piece.of)
    if (++pieces !== 3) continue
    rules = { ...before }
    texts.set(rules, '€\t'.repeat(100_000))
  }
  expect(text).toBe(texts.get(rules))
  expect(pieces).toBe(7)
  await served.close()
})
