import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { type Page, servePages } from '../encounter/fixtures/pages.ts'
import { play } from '../encounter/fixtures/play.ts'
import { mute } from '../moderation/lists.ts'
import { registerChatEvents } from './events.ts'
import { registerLabelEvents } from './label-events.ts'

const { core, room, sit, build, log } = play()
const gm = sit('Gia', { isGM: true })
const ann = sit('Ann')
build(ann, {}, { weapons: [{ ref: 'longsword' }] })

let served: Awaited<ReturnType<typeof servePages>>
let pages: { gm: Page; ann: Page }
beforeAll(async () => {
  served = await servePages(core.io, (connection, as) => {
    registerChatEvents(connection, core)
    registerLabelEvents(connection, core)
    const seat = as === 'gm' ? gm : ann
    Object.assign(connection, { room, seat })
    seat.socketId = connection.id
  })
})
afterAll(() => served.close())
beforeEach(() => {
  // New connections, which may send as much as anybody.
  pages = { gm: served.open('gm'), ann: served.open('ann') }
  room.log = []
})

/** Says it, and waits until the server has dealt with it. */
async function say(page: Page, event: string, payload: unknown): Promise<string[]> {
  page.say(event, payload)
  await page.ask('gm:labels:set', {})
  return page.told.splice(0)
}

test('words reach the table cut to length, and blanks don’t', async () => {
  await say(pages.ann, 'chat', { text: '  \n ' })
  await say(pages.ann, 'chat', { text: { toString: 1 } })
  await say(pages.ann, 'chat', { text: ` ${'x'.repeat(1500)}` })
  expect(room.log).toMatchObject([{ type: 'chat', from: 'Ann', text: 'x'.repeat(1000) }])
})

test('a muted player is told each time, and still rolls', async () => {
  mute(room, { token: ann.token, minutes: 5 })
  expect(await say(pages.ann, 'chat', { text: 'Hey!' })).toEqual([
    'You are muted for another 5 minutes.',
  ])
  mute(room, { token: ann.token, minutes: 60 * 30 })
  expect(await say(pages.ann, 'chat', { text: 'Hey!' })).toEqual(['You are muted until tomorrow.'])
  mute(room, { token: ann.token })
  const muted = 'You are muted at this table.'
  expect(await say(pages.ann, 'chat', { text: 'Hey!' })).toEqual([muted])
  const ref = { kind: 'row', list: 'weapons', index: 0 }
  expect(await pages.ann.ask('chat:share', { ref })).toEqual({ error: muted })
  expect(await say(pages.ann, 'roll', { label: 'Hey!' })).toEqual([])
  expect(room.log).toMatchObject([{ type: 'roll', formula: '1d20', label: 'Hey!', secret: false }])
  room.muted.clear()
  expect(await pages.ann.ask('chat:share', { ref })).toEqual({ ok: true })
  expect(room.log).toMatchObject([{}, { type: 'link', card: { title: 'Longsword' } }])
})

test('only a GM rolls in secret, and bad dice are said to whoever threw them', async () => {
  expect(await say(pages.ann, 'roll', { secret: true })).toEqual([
    'Only the GM can roll in secret.',
  ])
  expect(await say(pages.ann, 'roll', { formula: '2d6+' })).toEqual([
    'Bad dice formula: could not understand "2d6+"',
  ])
  expect(log()).toEqual([])
  await say(pages.gm, 'roll', { secret: true, label: 'Trap' })
  expect(room.log).toMatchObject([{ label: 'Trap', secret: true, ownerSeatId: gm.id }])
})

test('a GM renames the sheet’s words for the table', async () => {
  const rename = (key: unknown, name?: unknown) => pages.gm.ask('gm:labels:set', { key, name })
  expect(await pages.ann.ask('gm:labels:set', { key: 'str', name: 'Brawn' })).toEqual({
    error: 'Only the GM renames things.',
  })
  const unknown = { error: 'That isn’t something on the sheet.' }
  for (const key of ['2nd', 'a b', '', '__proto__', null])
    expect(await rename(key, 'x')).toEqual(unknown)
  await rename('constructor', `<b>\t${'Brawn'.repeat(9)}`)
  expect(room.labels).toEqual({ constructor: `b${'Brawn'.repeat(9)}`.slice(0, 37) })
  await rename('constructor', ' \n<> ')
  expect(room.labels).toBeNull()

  const full = Object.fromEntries(Array.from({ length: 200 }, (_, i) => [`word${i}`, 'x']))
  room.labels = full
  expect(await rename('str', 'Brawn')).toEqual({
    error: 'That is as many renames as one table can hold.',
  })
  expect(await rename('word7', 'y')).toEqual({ ok: true })
  expect(room.labels).toEqual({ ...full, word7: 'y' })
})
