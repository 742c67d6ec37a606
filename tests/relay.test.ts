// A GM's own server and the public service on one machine, and friends who know nothing but a code.
import { mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { loadPackFile } from '../engine/index.ts'
import { fileFor } from '../ground/files/file-names.ts'
import { list, record } from '../ground/input/read.ts'
import { busyTable, FULL } from '../play/map/fixtures/busy-table.ts'
import { serialise } from '../play/store/serialise.ts'
import { MAX_CREATURES } from '../protocol/index.ts'
import { barriers } from './browser.ts'
import { type GameServer, removeData } from './game-server.ts'
import { type Line, startLine } from './line.ts'
import { browser } from './own-browser.ts'
import { connect, type Player, sitDown } from './player.ts'
import { type Service, type SharedGame, share, signIn, startHome, startService } from './relayed.ts'

let service: Service
let home: GameServer
let line: Line
let friends: Line
let game: SharedGame
let gm: Page
let bo: Page

const ROUNDS = 20
/** The GM's, by which a friend may help them. */
const MEMBERSHIP = { QUORVELL_HOST_TIER: 'pro' }
const tokenAt = (place: number) => `token-of-somebody-at-place-${place}`
const full = busyTable(loadPackFile('systems/srd-5-2.system.json'), FULL)

beforeAll(async () => {
  const data = mkdtempSync(join(tmpdir(), 'home-'))
  for (const folder of ['tables', 'systems']) mkdirSync(join(data, folder))
  const rules = JSON.parse(readFileSync('systems/srd-5-2.system.json', 'utf8'))
  for (const spell of rules.catalogs.spells) spell.art = 'spell.png'
  writeFileSync(
    join(data, 'systems', 'ours.system.json'),
    JSON.stringify({ ...rules, id: 'ours', name: 'Our own rules' }),
  )
  // The second one helps the GM.
  const seats = Array.from(full.seats.values(), (seat, place) => ({
    ...seat,
    token: tokenAt(place),
    isGM: place < 2,
    coGM: place === 1,
  }))
  full.seats = new Map(seats.map((seat) => [seat.token, seat]))
  writeFileSync(fileFor(join(data, 'tables'), full.id), JSON.stringify(serialise(full)))

  service = await startService(undefined, {
    others: [{ id: 'fay', username: 'Fay', tier: 'free' }],
  })
  home = await startHome({ data, env: MEMBERSHIP })
  line = await startLine(service.port)
  friends = await startLine(service.port)
  game = share({ url: line.url, cookie: service.cookie }, home.url)
  gm = await browser.open(`${home.url}/?host`)
  await gm.getByLabel('Your name').fill('Ada')
  await gm.getByLabel('Game name').fill('Salt')
  await gm.getByLabel('Password').first().fill('open sesame')
  await gm.getByLabel('Rules').selectOption('SRD 5.2')
  await gm.getByRole('button', { name: 'Start the game' }).click()
  await gm.getByRole('heading', { name: 'Salt' }).waitFor()
})
afterAll(async () => {
  game?.stop()
  line?.close()
  friends?.close()
  await Promise.all([service?.stop(), home?.stop()])
  for (const server of [service, home]) if (server) removeData(server)
})

const WIDTH = (picture: object) => Reflect.get(picture, 'naturalWidth')

async function joinGame(page: Page, name: string, player = 'Bo'): Promise<void> {
  await page.getByLabel('Your name').fill(player)
  await page.getByRole('button', { name: new RegExp(`^${name}`) }).click()
  await page.getByRole('button', { name: `Join ${name}` }).click()
  await page.getByRole('heading', { name }).waitFor()
}

const online = (page: Page) => page.locator('.status-pill.online').waitFor()

test('a friend with the code sits down at a locked table, sees its map and plays along', async () => {
  const file = gm.waitForEvent('filechooser')
  await gm.getByRole('button', { name: 'Add a map' }).click()
  await (await file).setFiles('web/public/banner.png')
  await gm.getByRole('img', { name: 'banner.png' }).waitFor()

  const code = await game.open()
  bo = await browser.open(`${friends.url}/g/${code.toLowerCase()}`)
  await joinGame(bo, 'Salt')
  const map = bo.getByRole('img', { name: 'banner.png' })
  await expect.poll(() => map.evaluate(WIDTH)).toBeGreaterThan(0)

  await bo.getByTitle('Roll 1d20').click()
  await gm.getByRole('log').getByText('1d20').first().waitFor()
  const words = gm.getByPlaceholder(/^Message the table/)
  await words.fill('Who goes there?')
  await words.press('Enter')
  await bo.getByText('Who goes there?').waitFor()
  // The service says so of everybody who isn't signed in.
  expect(browser.faults.filter((fault) => !fault.includes('401'))).toEqual([])
  expect(await barriers(bo)).toEqual([])
})

test('the friend’s page comes back by itself, whatever was lost', async () => {
  await bo.reload()
  await online(bo)
  friends.cut()
  await bo.getByText('Connection lost').waitFor()
  await online(bo)
  await home.kill()
  await bo.getByText('Connection lost').waitFor()
  home = await startHome({ data: home.data, port: home.port, env: MEMBERSHIP })
  await online(bo)
  await online(gm)
})

test('while the GM’s line stalls, a friend’s page keeps its own, and rolls once', async () => {
  const lost = bo.getByText('Connection lost').waitFor({ timeout: 5000 })
  line.hold()
  await bo.getByTitle('Roll 1d12').dblclick()
  await expect(lost).rejects.toThrow('Timeout')
  line.goOn()
  await gm.getByRole('log').getByText('1d12').first().waitFor()
  const words = bo.getByPlaceholder(/^Message the table/)
  await words.fill('That took a while.')
  await words.press('Enter')
  await gm.getByText('That took a while.').waitFor()
  expect(await gm.getByRole('log').getByText('1d12').count()).toBe(1)
})

test('a second window takes the seat, and the first one says so', async () => {
  const second = await bo.context().newPage()
  await second.goto(bo.url())
  await online(second)
  const moved = bo.getByText('so your seat moved there')
  await moved.waitFor()
  // Its connection ends after that, and must not change what it says.
  await second.waitForTimeout(500)
  expect(await moved.isVisible()).toBe(true)
  await bo.getByRole('button', { name: 'Take the seat back here' }).click()
  await online(bo)
  await second.close()
})

test('after the GM’s line dropped, a new code leads back to the same seat', async () => {
  const before = await game.open()
  line.cut()
  await bo.getByText('The host went away.').waitFor()
  // Whoever still opens the old address is told what to do.
  await bo.getByText('That game isn’t open right now. Ask the GM to start it.').waitFor()
  const code = await game.open(before)
  await bo.goto(`${friends.url}/g/${code}`)
  await joinGame(bo, 'Salt')
  await gm.getByRole('button', { name: /At the table\s*2/ }).waitFor()
})

test('whoever loads the page anew gets their place back once the lost connection lets go of it', async () => {
  const small = share({ url: service.url, cookie: await signIn(service.url, 'fay') }, home.url)
  const address = `${friends.url}/g/${await small.open()}`
  await bo.goto(address)
  // Somebody else's game of that name may be a false one, and learns nothing of a seat elsewhere.
  await joinGame(bo, 'Salt', 'Cy')
  await gm.getByRole('log').getByText('Cy joined the table.').waitFor()
  await bo.goto('about:blank')
  await expect.poll(() => small.players).toBe(0)
  const places = Array.from({ length: 4 }, () => connect(`${service.url}?code=${small.code}`))
  await expect.poll(() => small.players).toBe(4)
  await bo.goto(address)
  await bo.getByText('That game is full.').waitFor()
  // Longer than a newcomer would be let wait.
  await bo.waitForTimeout(5000)
  places[0]?.disconnect()
  await online(bo)
  for (const place of places) place.disconnect()
  small.stop()
  await bo.goto(`${friends.url}/g/${await game.open()}`)
  await joinGame(bo, 'Salt')
})

test('what the relay doesn’t carry is said in a plain sentence', async () => {
  const file = bo.waitForEvent('filechooser')
  await bo.getByRole('button', { name: 'Choose a picture for your character' }).click()
  await (await file).setFiles('web/public/banner.png')
  await bo.getByText('don’t reach a game that you joined by its code').waitFor()
})

test('a game of the GM’s own opens its sheets and its builder to friends, without its pictures', async () => {
  const host = await sitDown(home.url, 'Ada', { roomId: 'own', gameName: 'Ours', systemId: 'ours' })
  await bo.getByRole('button', { name: 'Leave' }).click()
  await bo.reload()
  await joinGame(bo, 'Ours')
  await bo.getByRole('button', { name: 'Initiative' }).click()
  await expect.poll(() => host.lines().some(({ type }) => type === 'roll')).toBe(true)
  await bo.getByRole('tab', { name: 'Magic' }).click()
  await bo.getByRole('button', { name: 'What is Acid Splash?' }).click()
  const card = bo.getByRole('dialog', { name: 'Acid Splash' })
  await card.waitFor()
  await expect.poll(() => card.locator('img').count()).toBe(0)
  await card.getByRole('button', { name: 'Close' }).click()
  await bo.getByRole('button', { name: 'Start the builder' }).click()
  await bo.getByText('Fighter').first().waitFor()

  // The service, from where this page comes, doesn't know these rules.
  const seat = host.last('players')?.find(({ name }) => name === 'Bo')
  await host.ask('gm:cogm', { seatId: seat?.id, on: true })
  await bo.getByRole('button', { name: /^At the table/ }).click()
  const rules = bo.getByLabel('Rules')
  await rules.waitFor()
  expect(await rules.locator('option:checked').textContent()).toBe('Our own rules')
  await bo.getByRole('button', { name: 'GM', exact: true }).click()
  await bo.getByRole('button', { name: 'Save a copy' }).click()
  await bo.getByText('only the GM’s own page can save a copy').waitFor()
  host.close()
})

test('at the fullest table, half of which came by a code, everybody is told the same', async () => {
  const code = await game.open()
  await bo.close()
  const byCode = `${service.url}?code=${code}`
  const players: Player[] = []
  for (const [place, { name, token }] of [...full.seats.values()].entries()) {
    const url = place % 2 === 0 ? home.url : byCode
    players.push(await sitDown(url, name, { roomId: full.id, token }))
  }
  const [ada, helper, ...others] = players
  if (!ada || !helper) throw new Error('The GMs are missing.')
  for (let round = 0; round < ROUNDS; round++) {
    const player = others[round % others.length]
    const token = full.tokens[round % full.tokens.length]
    player?.say('chat', { text: `I look around, for the ${round}th time.` })
    player?.say('roll', { formula: '2d6+3' })
    await ada.ask('map:token:move', { id: token?.id, x: round / ROUNDS, y: 0.5 })
  }
  // Neither has a token, so both see what the party sees.
  const [near, far] = players.slice(-2)
  const told = (player: Player | undefined) =>
    ['room', 'players', 'encounter'].map(
      (event) => player?.heard.findLast((each) => each.event === event)?.payload,
    )
  for (const player of [near, far])
    await expect.poll(() => player?.lines().length, { timeout: 20_000 }).toBe(2 * ROUNDS)
  await expect.poll(() => isDeepStrictEqual(told(far), told(near)), { timeout: 20_000 }).toBe(true)

  const { party } = await helper.ask('gm:party')
  const later = () => helper.heard.filter(({ event }) => event === 'party:update')
  const sheets = () => [...list(party), ...later().map(({ payload }) => payload)].map(record)
  await expect.poll(() => new Set(sheets().map(({ seatId }) => seatId)).size).toBe(FULL.seats)
  for (const player of players) expect(player.socket.connected).toBe(true)
  for (const player of players) player.close()
})

test('the largest fight reaches a friend who helps the GM, with the stat block of whoever’s turn it is', async () => {
  const seatOf = (place: number) => ({ roomId: full.id, token: tokenAt(place) })
  const byCode = `${service.url}?code=${await game.open()}`
  const ada = await sitDown(home.url, 'GM', seatOf(0))
  const helper = await sitDown(byCode, 'Player 1', seatOf(1))
  await ada.ask('gm:encounter:clear')
  for (let free = MAX_CREATURES; free > 0; free -= 20) {
    await ada.ask('gm:encounter:add', { key: 'pitFiend', count: Math.min(free, 20) })
  }
  await ada.ask('gm:encounter:initiative')
  await ada.ask('gm:encounter:next')
  const again = await sitDown(byCode, 'Player 1', seatOf(1))
  for (const player of [helper, again]) {
    await player.until(() => player.last('encounter')?.turn === 1, 'the second turn')
    const known = player.last('encounter')?.combatants ?? []
    expect(known).toHaveLength(MAX_CREATURES)
    expect(known.flatMap(({ creature }, place) => (creature ? [place] : []))).toEqual([1])
  }
  for (const player of [ada, helper, again]) player.close()
})
