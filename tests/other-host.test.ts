// A game that somebody else's program hosts. It knows what happens at a table as every host does, each event with its
// payload and the way to its answer, and nothing that our server adds to it.
import { createServer, request } from 'node:http'
import type { Page } from 'playwright-core'
import { Server } from 'socket.io'
import { io } from 'socket.io-client'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { hostSalt, joinSalt } from './browser.ts'
import { browser } from './own-browser.ts'
import { server } from './own-server.ts'
import { PAYLOADS } from './payloads.ts'
import { unusedPort } from './unused-port.ts'

/**
 * Puts a host of its own between our pages and our server. Plain requests are passed through,
 * while each page's socket gets a second one to the server: listed events go in, answers and news
 * come back. What is ours alone is held back on the way: these four events get no listener here,
 * and the fields asksOn, heard and setAside are cut out. The second test joins the table that the
 * first one opened.
 */
const OURS = ['alive', 'room:heard', 'games:rules', 'gm:seat:give']
type OurReply = Partial<Record<'heard' | 'setAside', unknown>>
const EVENTS = Object.keys(PAYLOADS).filter((event) => !OURS.includes(event))

let port: number
let gm: Page
/**
 * Counts connections, not pages, so a page that connects again is counted again.
 */
let lines = 0

const http = createServer((asked, answer) => {
  const { url, method, headers } = asked
  const passed = request(server.url + url, { method, headers }, (got) => {
    answer.writeHead(got.statusCode ?? 500, got.headers)
    got.pipe(answer)
  })
  asked.pipe(passed)
})
/**
 * Socket.IO answers the requests under its own path itself; the others reach the handler above.
 */
const tables = new Server(http)
tables.on('connection', (page) => {
  lines += 1
  // One line to the server for each page's line. It doesn't reconnect by itself: when it breaks,
  // the page is cut off too, instead of being left with a silent host.
  const game = io(server.url, { forceNew: true, reconnection: false, transports: ['websocket'] })
  for (const event of EVENTS) {
    page.on(event, (payload: object = {}, answer?: (reply: object) => void) => {
      // Object makes an empty object of null, and the rest is a copy without asksOn.
      const { asksOn: _asksOn, ...known } = Object(payload)
      game.emit(event, known, ({ heard: _heard, setAside: _setAside, ...reply }: OurReply) =>
        answer?.(reply),
      )
    })
  }
  // Catches news by whatever name, so what the server sends needs no list like EVENTS.
  game.onAny((event, ...news) => page.emit(event, ...news))
  page.on('disconnect', () => game.disconnect())
  game.on('disconnect', () => page.disconnect(true))
})

beforeAll(async () => {
  port = await unusedPort()
  await new Promise<void>((done) => http.listen(port, '127.0.0.1', done))
})
afterAll(async () => {
  await tables.close()
})

test('our page plays at another program’s table, and keeps its line', async () => {
  gm = await hostSalt(browser, `http://127.0.0.1:${port}`)
  const player = await joinSalt(browser, gm, 'Bo')
  await player.getByLabel('Character name').fill('Bram')
  await player.getByTitle('Roll Initiative').click()
  await gm.getByRole('log').getByRole('article').filter({ hasText: 'Initiative' }).waitFor()
  await gm.getByRole('button', { name: 'Sheets', exact: true }).click()
  await gm.getByLabel(/^Amount of/).fill('3')
  await gm.getByRole('button', { name: 'Damage' }).click()
  await player.getByText('Hurt', { exact: true }).waitFor()
  await gm.getByRole('button', { name: /^At the table/ }).click()
  await gm.getByLabel('Who').selectOption('Bo')
  await gm.getByRole('button', { name: 'Mute' }).click()
  await gm.getByRole('button', { name: 'Let them speak' }).click()
  await gm.getByRole('button', { name: 'Let them speak' }).waitFor({ state: 'detached' })
  // Longer than the silence after which a line counts as dead.
  await gm.waitForTimeout(4000)
  // One line for the GM and one for Bo. Had either page given its line up and opened another, this
  // would be 3.
  expect(lines).toBe(2)
  expect(browser.faults).toEqual([])
})

test('a service that doesn’t say whose game a code leads to keeps nobody out', async () => {
  const friend = await browser.open(`http://127.0.0.1:${port}/g/K7PQ2M`)
  await friend.getByLabel('Your name').fill('Cy')
  await friend.getByRole('button', { name: /^Salt/ }).click()
  await friend.getByRole('button', { name: 'Join Salt' }).click()
  await friend.getByRole('heading', { name: 'Salt' }).waitFor()
  await gm.getByRole('log').getByText('Cy joined the table.').waitFor()
})
