import { randomBytes } from 'node:crypto'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { openTables, type Tables } from '../../tests/open-tables.ts'
import type { Player } from '../../tests/player.ts'
import { place, sit } from '../map/fixtures/table.ts'
import { hashPassword } from '../tables/password.ts'
import { openTutorial, TUTORIAL_ID } from './table.ts'

let tables: Tables
beforeAll(async () => {
  tables = await openTables()
  vi.spyOn(console, 'log').mockReturnValue()
})
afterAll(async () => {
  vi.restoreAllMocks()
  await tables.close()
})

const guideLines = (player: Player) =>
  player.lines().flatMap((line) => (line.type === 'chat' && line.from === 'Guide' ? line.text : []))

test('every newcomer has a guide of their own, whom nobody else hears', async () => {
  openTutorial(tables.core)
  const roomId = TUTORIAL_ID
  const ann = await tables.sitDown('Ann', { roomId })
  const again = await tables.sitDown('Ann', { roomId, token: ann.token })
  expect(again.reply.you.isGM).toBe(false)
  await again.until(() => guideLines(again).length > 0)
  const greeting = guideLines(again)
  expect(greeting[0]).toMatch(/^Welcome to the Realm of Tutorial/)

  const bo = await tables.sitDown('Bo', { roomId })
  again.say('chat', { text: 'Hello.' })
  await again.until(() => guideLines(again).length > greeting.length)
  expect(guideLines(again)[greeting.length]).toBe('That is how everybody talks at the table.')
  // A page that was reloaded at once is greeted once.
  expect(new Set(guideLines(again)).size).toBe(guideLines(again).length)
  await bo.until(() => guideLines(bo).length > 0)
  expect(guideLines(bo)).toEqual(greeting)
  expect(JSON.stringify(tables.rooms.get(roomId)?.log)).not.toContain('Guide')
})

test('a start puts the tutorial back to what it must be, without earlier visitors', async () => {
  const room = tables.rooms.get(TUTORIAL_ID) ?? tables.core.createRoom(TUTORIAL_ID, {})
  Object.assign(room, { name: 'Mine', listed: false, systemId: 'kessary', tutorial: false })
  room.password = await hashPassword('open', randomBytes(16), 'Cy')
  const cy = sit(room, 'Cy', { isGM: true })
  place(room, 'Cy', { seatId: cy.id })
  room.log = [{ id: 'a', at: 1, type: 'system', text: 'Cy joined the table.' }]
  room.encounter = { round: 1, turn: 0, combatants: [] }
  openTutorial(tables.core)
  expect(room).toMatchObject({
    name: 'Realm of Tutorial',
    listed: true,
    systemId: 'srd-5-2',
    tutorial: true,
    password: null,
    tokens: [],
    log: [],
    encounter: null,
  })
  expect([...room.seats.values()].map(({ name }) => name)).not.toContain('Cy')
})
