// The map as a GM and a player have it on their screens, where it takes more than one of them to go wrong.
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { FileChooser, Locator, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type GameServer, removeData, startServer } from './game-server.ts'
import { browser } from './own-browser.ts'
import { sitDown } from './player.ts'

let server: GameServer
let gm: Page
let player: Page

beforeAll(async () => {
  server = await startServer()
  gm = await browser.open(`${server.url}/?host`)
  await gm.getByLabel('Your name').fill('Ada')
  await gm.getByLabel('Game name').fill('Crypt')
  await gm.getByRole('button', { name: 'Start the game' }).click()
  await gm.getByRole('heading', { name: 'Crypt' }).waitFor()
  player = await browser.open(gm.url())
  await player.getByLabel('Your name').fill('Corin')
  await player.getByRole('button', { name: 'Join Crypt' }).press('Enter')
  await player.getByRole('heading', { name: 'Crypt' }).waitFor()
})
afterAll(async () => {
  await server?.stop()
  removeData(server)
})

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const map = (page: Page) => page.getByRole('group', { name: 'The map on the table' })

async function boxOf(thing: Locator) {
  const box = await thing.boundingBox()
  if (!box) throw new Error('It isn’t on the page.')
  return box
}

async function upload(file: Parameters<FileChooser['setFiles']>[0]): Promise<void> {
  const chooser = gm.waitForEvent('filechooser')
  await gm.getByRole('button', { name: /^(Add a map|Change)$/ }).click()
  await (await chooser).setFiles(file)
}

test('a new token lands where the GM sees it, beside the tray and on a phone above it', async () => {
  await button(gm, 'Tokens').click()
  await button(gm, 'Corin').click()
  const tray = gm.getByRole('region', { name: 'Tokens' })
  const token = map(gm).getByRole('button', { name: 'Corin', exact: true })
  expect((await boxOf(token)).x).toBeGreaterThan((await boxOf(tray)).x + (await boxOf(tray)).width)

  await gm.setViewportSize({ width: 390, height: 800 })
  await button(gm, 'Map').click()
  await expect
    .poll(async () => (await boxOf(token)).y + (await boxOf(token)).height)
    .toBeLessThan((await boxOf(tray)).y)

  // The tray fills all the room that both have.
  await button(gm, 'Maps').click()
  const maps = gm.getByRole('region', { name: 'Maps' })
  expect((await boxOf(maps)).y).toBeLessThan((await boxOf(button(gm, 'd4'))).y)
  await button(gm, 'Maps').click()
  await gm.setViewportSize({ width: 1440, height: 900 })
  await button(gm, 'Tokens').click()
})

test('a player’s token takes the colour that they change to', async () => {
  await button(player, 'Settings').click()
  for (const colour of ['#3fb1a8', '#d9534f']) {
    await button(player, `Colour ${colour}`).click()
    await expect.poll(() => button(gm, 'Corin').getAttribute('style')).toContain(colour)
  }
  await button(player, 'Close settings').click()
})

test('a pinch that begins on a token zooms the map and leaves the token where it is', async () => {
  const stage = player.locator('.map-stage')
  const token = button(player, 'Corin')
  const place = () => token.getAttribute('style')
  const [{ width }, { x, y }, stood] = [await boxOf(stage), await boxOf(token), await place()]
  const fingers = await player.context().newCDPSession(player)
  const lay = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...across: number[]) =>
    fingers.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: across.map((by, id) => ({ x: x + 15 + by, y: y + 15, id })),
    })
  await lay('touchStart', 0)
  await lay('touchMove', -20)
  await lay('touchStart', -20, 80)
  await lay('touchMove', -60, 140)
  await lay('touchEnd')
  await expect.poll(async () => (await boxOf(stage)).width).toBeGreaterThan(width * 1.5)
  expect(await place()).toBe(stood)
  await button(player, 'Fit the map back on screen').click()
})

test('whoever walks by keyboard on an enlarged map keeps their hero in view', async () => {
  for (let press = 0; press < 6; press++) await button(player, 'Zoom in').click()
  const hero = button(player, 'Corin')
  for (const key of ['ArrowRight', 'ArrowLeft']) {
    for (let step = 0; step < 8; step++) await hero.press(key)
    const { x, width } = await boxOf(hero)
    const window = await boxOf(map(player))
    expect(x + width).toBeGreaterThan(window.x)
    expect(x).toBeLessThan(window.x + window.width)
  }
  await button(player, 'Fit the map back on screen').click()
})

test('a map that is seen whole has no fog at its edge, and nothing shows of what is behind a wall', async () => {
  /** The share of the map’s pixels that the fog covers at all, and the share that it hides wholly. */
  const fog = () =>
    player.evaluate<{ covered: number; hidden: number }>(`(() => {
      const canvas = document.querySelector('canvas.map-fog')
      const { data } = canvas.getContext('2d').getImageData(0, 0, canvas.width, canvas.height)
      const alphas = data.filter((_, i) => i % 4 === 3)
      const share = (from) => alphas.filter((alpha) => alpha >= from).length / alphas.length
      return { covered: share(8), hidden: share(255) }
    })()`)
  await expect.poll(fog).toEqual({ covered: 0, hidden: 0 })
  await button(gm, 'Wall').click()
  const { x, y, width, height } = await boxOf(gm.locator('.map-stage'))
  await gm.mouse.move(x + width * 0.75, y + 2)
  await gm.mouse.down()
  await gm.mouse.move(x + width * 0.75, y + height - 2, { steps: 3 })
  await gm.mouse.up()
  await expect.poll(async () => (await fog()).hidden).toBeGreaterThan(0.23)
})

test('in a large dungeon the fog leaves a narrow corridor open to whoever stands in it', async () => {
  const host = await sitDown(server.url, 'Gwen', { roomId: 'deep', gameName: 'Deep' })
  const page = await browser.open(`${server.url}/game/${host.reply.roomId}`)
  await page.getByLabel('Your name').fill('Bram')
  await page.getByRole('button', { name: 'Join Deep' }).click()
  await page.getByRole('heading', { name: 'Deep' }).waitFor()
  await host.ask('map:grid:set', { squares: 80, rows: 30 })
  for (const y of [25 / 30, 26 / 30])
    await host.ask('map:wall:add', { x1: 0.5, y1: y, x2: 1, y2: y })
  const seatId = host.last('players')?.find(({ name }) => name === 'Bram')?.id
  await host.ask('map:token:add', { label: 'Bram', seatId, x: 0.7, y: 25.5 / 30 })
  /** Of all places along its middle, the one that the fog covers most. */
  const darkest = () =>
    page.evaluate<number>(`(() => {
      const { width, height } = document.querySelector('canvas.map-fog')
      const pen = document.querySelector('canvas.map-fog').getContext('2d')
      const { data } = pen.getImageData(width * 0.55, (height * 25.5) / 30, width * 0.4, 1)
      return Math.max(...data.filter((_, i) => i % 4 === 3))
    })()`)
  await expect.poll(darkest).toBeLessThan(64)
  host.close()
  await page.close()
})

test('a refusal is gone once the next thing works', async () => {
  await button(gm, 'Door').click()
  const { x, y, width, height } = await boxOf(map(gm))
  await gm.mouse.move(x + width / 2 - 100, y + height / 2 + 150)
  await gm.mouse.down()
  await gm.mouse.move(x + width / 2 + 100, y + height / 2 + 150, { steps: 3 })
  await gm.mouse.up()
  const door = player.getByRole('button', { name: 'Closed — click to open' })
  await door.click()
  await player.getByRole('alert').getByText('You are not close enough to that.').waitFor()

  const from = await boxOf(button(player, 'Corin'))
  const to = await boxOf(door)
  await player.mouse.move(from.x + from.width / 2, from.y + from.height / 2)
  await player.mouse.down()
  await player.mouse.move(to.x + to.width / 2, to.y - 10, { steps: 3 })
  await player.mouse.up()
  await expect.poll(() => player.getByRole('alert').count()).toBe(0)
  await door.press('Enter')
  await player.getByRole('button', { name: 'Open — click to close' }).waitFor()
})

test('a finger beside a door means the door or the hero who covers it, whichever is nearer', async () => {
  const host = await sitDown(server.url, 'Gwen', { gameName: 'Mill' })
  const phone = await browser.open(`${server.url}/game/${host.reply.roomId}`, {
    viewport: { width: 390, height: 844 },
    hasTouch: true,
  })
  await phone.getByLabel('Your name').fill('Bram')
  await phone.getByRole('button', { name: 'Join Mill' }).tap()
  await phone.getByRole('heading', { name: 'Mill' }).waitFor()
  const bram = host.last('players')?.find(({ name }) => name === 'Bram')
  await host.ask('gm:encounter:addParty')
  await host.ask('map:wall:add', { x1: 0.55, y1: 0.5, x2: 0.55, y2: 0.55, door: true })
  await host.ask('map:token:add', { label: 'Bram', seatId: bram?.id, x: 0.525, y: 0.525 })
  const hero = phone.getByRole('button', { name: /^Bram/, pressed: false })
  const tap = async (thing: Locator) => {
    const { x, y, width, height } = await boxOf(thing)
    await phone.touchscreen.tap(x + width / 2, y + height / 2)
  }
  await hero.waitFor()
  await tap(phone.getByRole('button', { name: 'Closed — click to open' }))
  await phone.getByRole('button', { name: 'Open — click to close' }).waitFor()
  await tap(hero)
  await phone.getByRole('button', { name: /^Bram/, pressed: true }).waitFor()
  host.close()
  await phone.close()
})

test('a hero who is in somebody’s hand as the party takes the stairs stays where the stairs end', async () => {
  const host = await sitDown(server.url, 'Gwen', { roomId: 'tower', gameName: 'Tower' })
  const page = await browser.open(`${server.url}/game/${host.reply.roomId}`)
  await page.getByLabel('Your name').fill('Bram')
  await page.getByRole('button', { name: 'Join Tower' }).click()
  await page.getByRole('heading', { name: 'Tower' }).waitFor()
  const seatId = host.last('players')?.find(({ name }) => name === 'Bram')?.id
  await host.ask('map:token:add', { label: 'Bram', seatId, x: 0.5, y: 0.5 })
  const { id: toSceneId } = await host.ask('map:scene:add', { label: 'Cellar' })
  await host.ask('map:scene:edit', { id: null })
  const stairs = await host.ask('map:stair:add', { toSceneId, x: 0.2, y: 0.2 })

  const { x, y } = await boxOf(button(page, 'Bram'))
  await page.mouse.move(x + 10, y + 10)
  await page.mouse.down()
  await page.mouse.move(x + 90, y + 90, { steps: 3 })
  await host.ask('map:stair:use', { id: stairs.id })
  await page.getByText('The party moves to Cellar.').waitFor()
  await page.mouse.move(x + 100, y + 100)
  await page.mouse.up()
  // Whatever the hand asked for comes before this.
  await page.getByLabel('Message').fill('Dark here.')
  await page.getByLabel('Message').press('Enter')
  await host.until(() => host.lines().some((line) => line.type === 'chat'))
  expect(host.last('room')?.tokens).toMatchObject([{ label: 'Bram', x: 0.2, y: 0.2 }])
  host.close()
  await page.close()
})

test('whoever sends a picture that is too large reads how large it may be', async () => {
  const photo = join(server.data, 'photo.jpg')
  writeFileSync(photo, Buffer.alloc(13 * 1024 * 1024))
  await upload(photo)
  await gm.getByText('That image is 13.0 MB. The limit is 12 MB').waitFor()

  let refusals = -1
  await gm.route('**/api/tables/*/map', async (route) => {
    refusals = await gm.getByRole('alert').count()
    await route.continue()
  })
  await upload({ name: 'text.png', mimeType: 'image/png', buffer: Buffer.from('Not a picture') })
  await expect.poll(() => refusals).toBe(0)
  await gm.getByRole('alert').waitFor()
  await gm.unroute('**/api/tables/*/map')
})

test('a GM prepares maps with pictures of their own while the table goes on with the one it has', async () => {
  await upload('web/public/banner.png')
  const put = (page: Page) => page.getByRole('log').getByText('The GM put a new map on the table.')
  await put(player).waitFor()
  await gm.getByRole('button', { name: /^Maps/ }).click()
  await button(gm, 'Add a blank map').click()
  await gm.getByText('You’re working on New map.').waitFor()
  await button(gm, 'Look').click()
  expect(await button(gm, 'Clear').count()).toBe(0)
  const picture = (page: Page, name: string) => page.getByRole('img', { name })
  await upload('docs/table.webp')
  await picture(gm, 'table.webp').waitFor()
  await gm.getByText('You’re working on New map.').waitFor()
  await upload('web/public/banner.png')
  await gm.getByText('You’re working on banner.png.').waitFor()

  await gm.getByTitle('Put New map on the table').click()
  await picture(player, 'table.webp').waitFor()
  expect(await put(player).count()).toBe(1)
  await button(gm, 'Back to the table').click()
  await picture(gm, 'table.webp').waitFor()
})

test('a picture that was lost with the connection comes with the next one', async () => {
  const pictures = '**/image/**'
  await player.route(pictures, (route) => route.abort())
  await upload('web/public/banner.png')
  const picture = player.getByRole('img', { name: 'banner.png', includeHidden: true })
  await expect
    .poll(() => picture.evaluate((image) => image.matches('[data-picture="none"] > *')))
    .toBe(true)
  await player.unroute(pictures)
  const { port, data } = server
  await server.stop()
  server = await startServer({ port, data })
  await player.getByRole('img', { name: 'banner.png' }).waitFor()
})
