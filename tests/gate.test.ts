import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PlayerRecord } from '../protocol/index.ts'
import { type GameServer, removeData, startServer } from './game-server.ts'
import { browser } from './own-browser.ts'
import { sitDown } from './player.ts'

let server: GameServer
beforeAll(async () => {
  server = await startServer()
})
afterAll(async () => {
  await server?.stop()
  removeData(server)
})

test('a game that no list names asks for its password, and lets in whoever knows it', async () => {
  const game = { roomId: 'salt-1a2b', gameName: 'Salt', password: 'brine', listed: false }
  const gm = await sitDown(server.url, 'Ada', game)
  const page = await browser.open(`${server.url}/game/salt-1a2b`)
  await page.getByLabel('Your name').and(page.locator(':focus')).waitFor()
  await page.keyboard.type('Bram')
  await page.keyboard.press('Enter')
  const password = page.getByLabel('Password for salt-1a2b')
  await password.and(page.locator(':focus')).waitFor()
  await page.keyboard.type('sand')
  await page.keyboard.press('Enter')
  await page.getByText('That password is wrong').waitFor()
  await page.keyboard.type('brine')
  await page.keyboard.press('Enter')
  await page.getByRole('heading', { name: 'Salt' }).waitFor()

  // After a reload the page has the password only from what it remembers, and the seat is gone.
  for (const remembered of [true, false]) {
    if (!remembered) await page.evaluate("localStorage.removeItem('quorvell.recent')")
    await page.reload()
    await page.getByRole('heading', { name: 'Salt' }).waitFor()
    const bram = () => gm.last('players')?.find(({ name }) => name === 'Bram')
    await gm.until(() => bram() !== undefined, 'of Bram')
    await gm.ask('gm:moderate', { action: 'kick', seatId: bram()?.id })
    await page.getByRole('button', { name: 'Rejoin' }).click()
    if (!remembered) {
      await page.getByLabel('Password for Salt').and(page.locator(':focus')).waitFor()
      await page.keyboard.type('brine')
      await page.keyboard.press('Enter')
    }
    await page.getByRole('heading', { name: 'Salt' }).waitFor()
  }

  await page.getByRole('button', { name: 'Leave' }).click()
  await page.getByRole('button', { name: 'Join Salt' }).waitFor()
  expect(await page.getByLabel(/^Password for/).count()).toBe(0)
  gm.close()
})

test('in a low window nothing lies over the colours or the cards, and Enter joins the clicked game', async () => {
  const names = ['Duel', 'Salt', 'Night', 'Dawn', 'Tide']
  const hosts = await Promise.all(
    names.map((gameName) => sitDown(server.url, 'Ada', { roomId: `low-${gameName}`, gameName })),
  )
  const page = await browser.open(server.url, { viewport: { width: 1280, height: 720 } })
  await page.getByLabel('Your name').and(page.locator(':focus')).waitFor()
  await page.keyboard.type('Bram')
  await page.getByRole('button', { name: /^Dawn/ }).click()
  const covered = await page.evaluate<string[]>(`
    [...document.querySelectorAll('.swatches button, .gate-beside :is(a, button)')]
      .filter((each) => {
        const { x, y, width, height } = each.getBoundingClientRect()
        const onTop = document.elementFromPoint(x + width / 2, y + height / 2)
        return onTop === null ? each.matches('.swatches *') : !each.contains(onTop)
      })
      .map((each) => each.outerHTML)`)
  expect(covered).toEqual([])
  await page.keyboard.press('Enter')
  await page.getByRole('heading', { name: 'Dawn' }).waitFor()
  for (const host of hosts) host.close()
})

test('on a phone, too, what tells a game from its copy is read to its end', async () => {
  const host = (roomId: string) => sitDown(server.url, 'Adalbert', { roomId, gameName: 'Twins' })
  const hosts = [await host('twins-1a2b'), await host('twins-3c4d')]
  const page = await browser.open(server.url, { viewport: { width: 390, height: 844 } })
  const facts = page.getByRole('button', { name: /^Twins/ }).locator('small')
  await facts.nth(1).waitFor()
  const cut = await facts.evaluateAll((all) =>
    all
      .filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth)
      .map(({ textContent }) => textContent),
  )
  expect(cut).toEqual([])
  for (const each of hosts) each.close()
})

test('a seat code brings the seat to another device, and the first page can take it back', async () => {
  const gm = await sitDown(server.url, 'Ada', { roomId: 'duel', gameName: 'Duel' })
  const bram = await sitDown(server.url, 'Bram', { roomId: 'duel' })
  const page = await browser.open(`${server.url}/game/duel`)
  await page.getByLabel('Your name').fill('Bram')
  await page.getByText('Played here before on another device?').click()
  await page.getByLabel('Your seat code').fill(bram.token)
  await page.getByRole('button', { name: 'Join Duel' }).click()
  await page.getByRole('heading', { name: 'Duel' }).waitFor()

  const again = await sitDown(server.url, 'Bram', { roomId: 'duel', token: bram.token })
  expect(again.reply.you.id).toBe(bram.reply.you.id)
  await page.getByRole('button', { name: 'Take the seat back here' }).click()
  await page.getByRole('heading', { name: 'Duel' }).waitFor()
  gm.close()
})

test('whoever opens the game in another tab finds back from there, and not from the first', async () => {
  const gm = await sitDown(server.url, 'Ada', { roomId: 'dusk', gameName: 'Dusk' })
  const first = await browser.open(`${server.url}/game/dusk`)
  await first.getByLabel('Your name').fill('Bram')
  await first.getByRole('button', { name: 'Join Dusk' }).click()
  await first.getByRole('heading', { name: 'Dusk' }).waitFor()
  const second = await first.context().newPage()
  await second.goto(`${server.url}/game/dusk`)
  await first.getByText('so your seat moved there').waitFor()
  await second.reload()
  await second.getByRole('heading', { name: 'Dusk' }).waitFor()
  await first.reload()
  await first.getByLabel('Your name').waitFor()
  expect(await second.getByText('your seat moved').count()).toBe(0)
  gm.close()
})

test('who sat at a game that was closed is told why, and not led back to it', async () => {
  const service = await startServer({ env: { QUORVELL_CHILD: '1' } })
  const gm = await sitDown(service.url, 'Ada', { roomId: 'duel', gameName: 'Duel' })
  const page = await browser.open(`${service.url}/game/duel`)
  await page.getByLabel('Your name').fill('Bram')
  await page.getByRole('button', { name: 'Join Duel' }).click()
  await page.getByRole('heading', { name: 'Duel' }).waitFor()

  const control = JSON.parse(readFileSync(join(service.data, 'host-control.json'), 'utf8'))
  await fetch(`${service.url}/api/games/stop-all`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ key: control.key, reason: 'maintenance' }),
  })
  await page.getByText('maintenance').waitFor()
  await page.getByRole('button', { name: 'Take a seat' }).waitFor()
  await page.reload()
  await page.getByRole('button', { name: 'Take a seat' }).waitFor()
  gm.close()
  await service.stop()
  removeData(service)
})

test('a seat comes back after a lost connection in the colour it chose last', async () => {
  const colour = '#3fb1a8'
  const page = await browser.open(`${server.url}/?host`)
  await page.getByLabel('Your name').fill('Cleo')
  await page.getByLabel('Game name').fill('Night')
  await page.getByRole('button', { name: 'Start the game' }).click()
  await page.getByRole('button', { name: 'Settings', exact: true }).click()
  await page.getByRole('button', { name: `Colour ${colour}` }).click()
  await page.getByRole('button', { name: `Colour ${colour}`, pressed: true }).waitFor()

  const { port, data } = server
  await server.stop()
  await page.getByText('Connection lost').waitFor()
  server = await startServer({ port, data })
  await page.getByText('Connection lost').waitFor({ state: 'detached' })
  const roomId = new URL(page.url()).pathname.split('/').pop()
  const friend = await sitDown(server.url, 'Dara', { roomId })
  const cleo = friend.reply.players.find(({ name }: PlayerRecord) => name === 'Cleo')
  expect(cleo).toMatchObject({ online: true, color: colour })
  friend.close()
})

test('a join code that was turned away is not asked for again', async () => {
  const page = await browser.open(server.url)
  await page.clock.install()
  let asked = 0
  page.on('websocket', () => {
    asked++
  })
  await page.goto(`${server.url}/g/K7PQ2M`)
  await page.getByText('Couldn’t reach this server’s game list').waitFor()
  await page.clock.runFor('01:00')
  expect(asked).toBe(1)
})

test('a new visit begins with a splash, and whatever is typed goes on to the gate', async () => {
  const gm = await sitDown(server.url, 'Ada', { roomId: 'greeted', gameName: 'Salt' })
  const page = await browser.open(`${server.url}/game/greeted?splash-roll=20`, { greeted: true })
  const splash = page.locator('.splash')
  await splash.getByText('Natural 20').waitFor()
  await page.keyboard.type('B')
  await splash.waitFor({ state: 'detached', timeout: 2000 })
  expect(await page.getByLabel('Your name').inputValue()).toBe('B')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Leave' }).click()
  await splash.waitFor()
  gm.close()
  await page.reload()
  await page.getByLabel('Your name').waitFor()
  expect(await page.locator('.splash, .splash-cover').count()).toBe(0)

  const calm = { greeted: true, reducedMotion: 'reduce' } as const
  const still = await browser.open(`${server.url}/?splash-roll=1`, calm)
  await still.getByText('Natural 1').waitFor()
  expect(await still.evaluate('document.getAnimations().length')).toBe(0)
})

test('whoever skips the splash presses nothing that lies under it', async () => {
  const skips: ((page: Page) => Promise<void>)[] = [
    (page) => page.keyboard.press('Enter'),
    async (page) => {
      const submit = await page.getByRole('button', { name: 'Take a seat' }).boundingBox()
      await page.touchscreen.tap((submit?.x ?? 0) + 50, (submit?.y ?? 0) + 10)
    },
  ]
  for (const skip of skips) {
    const page = await browser.open(server.url, { greeted: true, hasTouch: true })
    const splash = page.locator('.splash')
    await splash.waitFor()
    await skip(page)
    await splash.waitFor({ state: 'detached' })
    expect(await page.getByText('Pick a name first').count()).toBe(0)
  }
})

test('on a phone the practice table turns to the chat whenever its guide speaks', async () => {
  const practice = await startServer({ env: { QUORVELL_TUTORIAL: '1' } })
  const phone = { viewport: { width: 390, height: 844 } }
  const page = await browser.open(`${practice.url}/game/realm-of-tutorial`, phone)
  await page.getByLabel('Your name').fill('Bo')
  await page.keyboard.press('Enter')
  await page.getByLabel('Message').fill('Hello')
  await page.keyboard.press('Enter')
  await page.getByText('Now roll a die').waitFor()
  await page.getByRole('button', { name: 'Map', exact: true }).click()
  await page.getByRole('button', { name: 'd20' }).click()
  await page.getByLabel('Message').waitFor()
  await practice.stop()
  removeData(practice)
})

test('a page that may store nothing is as light as the computer around it', async () => {
  const page = await browser.open(server.url, { colorScheme: 'light' })
  await page.addInitScript(`Object.defineProperty(window, 'localStorage', {
    get() { throw new Error('refused') },
  })`)
  await page.reload()
  await page.locator('[data-theme=light]').waitFor()
})
