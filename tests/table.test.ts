/*
 * Seats two players at one server, lets each say something, and compares what reaches them. The
 * first to sit down is the GM. Messages arrive in their own time, so each player waits for the
 * other's before anything is compared.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type GameServer, removeData, startServer } from './game-server.ts'
import { sitDown } from './player.ts'

let server: GameServer
beforeAll(async () => {
  server = await startServer()
})
afterAll(async () => {
  await server.stop()
  removeData(server)
})

test('two people at one table read the same words and see the same total', async () => {
  const ada = await sitDown(server.url, 'Ada')
  const bram = await sitDown(server.url, 'Bram')
  expect([ada.reply.you.isGM, bram.reply.you.isGM]).toEqual([true, false])

  bram.say('chat', { text: 'I listen at the door.' })
  ada.say('roll', { formula: '1d20+3', label: 'Perception' })
  const rolled = (player: typeof ada) => player.lines().find(({ type }) => type === 'roll')
  await bram.until(() => Boolean(rolled(bram)), 'the roll')
  await ada.until(() => ada.lines().some(({ type }) => type === 'chat'), 'the chat')
  expect(rolled(bram)).toEqual(rolled(ada))
  expect(rolled(bram)).toMatchObject({ from: 'Ada', label: 'Perception', formula: '1d20+3' })

  // A reload takes the same seat back, and brings what was said.
  bram.close()
  // The token from the first visit is what proves whose seat it is. The id must come out the same,
  // and the chat must come from the history, since this connection never heard it.
  const again = await sitDown(server.url, 'Bram', { token: bram.token })
  expect(again.reply.you.id).toBe(bram.reply.you.id)
  expect(again.reply.history.map(({ type }) => type)).toContain('chat')
  again.close()
  ada.close()
})
