import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { barriers, hostSalt } from './browser.ts'
import { browser } from './own-browser.ts'
import { server } from './own-server.ts'
import { sitDown } from './player.ts'

const atTable = (page: Page) => page.getByRole('heading', { name: 'Tuesday Night' }).waitFor()
const total = (page: Page) =>
  page
    .getByRole('img', { name: /^Total / })
    .last()
    .textContent()

async function say(page: Page, words: string): Promise<void> {
  await page.getByLabel('Message').fill(words)
  await page.getByLabel('Message').press('Enter')
}

test('a friend finds the hosted game, both talk, see one total and keep their seats', async () => {
  const gm = await browser.open(server.url)
  await gm.getByLabel('Your name').fill('Ada')
  await gm.getByRole('button', { name: 'Host a new game' }).click()
  await gm.getByLabel('Game name').fill('Tuesday Night')
  expect(await barriers(gm)).toEqual([])
  await gm.getByRole('button', { name: 'Start the game' }).click()
  await atTable(gm)

  const friend = await browser.open(gm.url(), {
    viewport: { width: 390, height: 800 },
    colorScheme: 'light',
    hasTouch: true,
  })
  await friend.getByLabel('Your name').fill('Bram')
  expect(await barriers(friend)).toEqual([])
  await friend.getByRole('button', { name: 'Join Tuesday Night' }).tap()
  await atTable(friend)

  await friend.getByRole('button', { name: 'Chat', exact: true }).tap()
  await say(friend, 'I listen at the door.')
  await gm.getByText('I listen at the door.').waitFor()
  await gm.getByTitle('Roll 1d20').click()
  await friend.getByRole('img', { name: /^Total / }).waitFor()
  expect(await total(friend)).toBe(await total(gm))
  expect([...(await barriers(gm)), ...(await barriers(friend))]).toEqual([])

  for (const page of [gm, friend]) {
    await page.reload()
    await atTable(page)
  }
  await gm.getByRole('button', { name: /^At the table/ }).click()
  const seats = gm.getByRole('list', { name: 'Players' }).getByRole('listitem')
  expect(await seats.count()).toBe(2)
  const status: { lan: string[] } = await gm.evaluate(`fetch('/api/status').then((r) => r.json())`)
  for (const link of status.lan.slice(0, 1)) await gm.getByText(new URL(link).host).waitFor()
  expect(browser.faults).toEqual([])
})

test('the log follows a burst of rolls to its end, and leaves alone who reads further up', async () => {
  const gm = await sitDown(server.url, 'Ada', { roomId: 'duel', gameName: 'Duel' })
  const page = await browser.open(`${server.url}/game/duel`)
  await page.getByLabel('Your name').fill('Bram')
  await page.getByRole('button', { name: 'Join Duel' }).click()
  await page.getByRole('heading', { name: 'Duel' }).waitFor()
  const log = page.getByRole('log')
  const below = () => log.evaluate((box) => box.scrollHeight - box.scrollTop - box.clientHeight)

  // Not all at once: it is the line that comes while another is being drawn that gets lost.
  for (let rolls = 0; rolls < 15; rolls++) {
    gm.say('roll', { formula: '40d6' })
    await page.waitForTimeout(10)
  }
  await expect.poll(() => log.getByRole('article').count()).toBe(15)
  await expect.poll(below).toBeLessThan(1)
  // More than the log keeps: from then on the oldest line goes with every new one.
  for (let lines = 0; lines < 320; lines++) {
    await gm.ask('map:fog:set', { on: true })
    if (lines > 300) await page.waitForTimeout(20)
  }
  await expect.poll(below).toBeLessThan(1)

  await log.hover()
  await page.mouse.wheel(0, -500)
  await expect.poll(below).toBeGreaterThan(400)
  gm.say('chat', { text: 'And now?' })
  await page.getByText('And now?').waitFor({ state: 'attached' })
  expect(await below()).toBeGreaterThan(400)
  gm.close()
})

test('a press on the head of somebody who leaves in that moment still opens the list of people', async () => {
  const page = await hostSalt(browser, server.url)
  const friend = await sitDown(server.url, 'Bram', {
    roomId: new URL(page.url()).pathname.slice(6),
  })
  const people = (count: number) =>
    page.getByRole('button', { name: new RegExp(`^At the table\\s*${count}`) })
  const head = await people(2).getByText('B', { exact: true }).boundingBox()
  await page.mouse.move((head?.x ?? 0) + 12, (head?.y ?? 0) + 12)
  await page.mouse.down()
  friend.say('leave')
  await people(1).waitFor()
  await page.mouse.up()
  await page.getByRole('list', { name: 'Players' }).waitFor()
  friend.close()
})

test('whoever sits down has waited for less than 200 KB of script', async () => {
  const page = await browser.open(`${server.url}/?host`)
  await page.getByLabel('Your name').fill('Ada')
  await page.getByRole('button', { name: 'Start the game' }).click()
  await page.getByRole('complementary', { name: 'Character sheet' }).waitFor()
  const scripts = await page.evaluate<{ name: string; encodedBodySize: number }[]>(
    `performance.getEntriesByType('resource')
      .map(({ name, encodedBodySize }) => ({ name, encodedBodySize }))
      .filter(({ name }) => name.endsWith('.js'))`,
  )
  const bytes = scripts.reduce((sum, { encodedBodySize }) => sum + encodedBodySize, 0)
  expect(bytes).toBeGreaterThan(50_000)
  expect(bytes).toBeLessThan(200_000)
})

test('on a middling screen a panel leaves the map in sight, is closed by the button that opened it and gives the focus back', async () => {
  const page = await browser.open(`${server.url}/?host`, { viewport: { width: 1100, height: 800 } })
  await page.getByLabel('Your name').fill('Ada')
  await page.getByRole('button', { name: 'Start the game' }).click()
  const opener = page.getByRole('button', { name: 'Character', exact: true })
  const sheet = page.getByRole('complementary', { name: 'Character sheet' })
  await opener.click()
  await sheet.waitFor()
  const map = page.getByRole('group', { name: 'The map on the table' })
  const [beside, panel] = await Promise.all([map.boundingBox(), sheet.boundingBox()])
  expect(beside?.width).toBeGreaterThan(320)
  expect((beside?.x ?? Infinity) + (beside?.width ?? 0)).toBeLessThanOrEqual(panel?.x ?? 0)
  await opener.click()
  await sheet.waitFor({ state: 'detached' })

  await opener.press('Enter')
  await sheet.and(page.locator(':focus')).waitFor()
  await sheet.getByRole('button', { name: 'Close character sheet' }).press('Enter')
  await opener.and(page.locator(':focus')).waitFor()
})

test('the options of the dice show in a low window too, and take one line of it', async () => {
  const page = await browser.open(`${server.url}/?host`, { viewport: { width: 1024, height: 700 } })
  await page.getByLabel('Your name').fill('Ada')
  await page.getByRole('button', { name: 'Start the game' }).click()
  await page.getByRole('button', { name: 'Character', exact: true }).click()
  await page.getByRole('button', { name: 'More Dice' }).click()
  const tray = await page.getByRole('region', { name: 'Dice', exact: true }).boundingBox()
  expect(tray?.height).toBeLessThan(130)
})

test('on a wide screen two clicks on one spot open a panel and close it', async () => {
  const page = await browser.open(`${server.url}/?host`)
  await page.getByLabel('Your name').fill('Ada')
  await page.getByRole('button', { name: 'Start the game' }).click()
  const encounter = page.getByRole('complementary', { name: 'Encounter' })
  await page.getByRole('button', { name: 'Close character sheet' }).click()
  const opener = await page.getByRole('button', { name: 'Encounter' }).boundingBox()
  if (!opener) throw new Error('There is no button.')
  const spot = [opener.x + opener.width / 2, opener.y + opener.height / 2] as const
  await page.mouse.click(...spot)
  await encounter.waitFor()
  await page.mouse.click(...spot)
  await encounter.waitFor({ state: 'detached' })
  await page.getByRole('group', { name: 'The map on the table' }).waitFor()
})

test('a roll shows where no button of the sheet ever stands', async () => {
  const page = await browser.open(`${server.url}/?host`, { viewport: { width: 1280, height: 720 } })
  await page.getByLabel('Your name').fill('Ada')
  await page.getByRole('button', { name: 'Start the game' }).click()
  const sheet = page.getByRole('complementary', { name: 'Character sheet' })
  const place = () => sheet.getByRole('tabpanel').locator('xpath=../..').boundingBox()
  const before = await place()
  await page.getByTitle('Roll 1d20').click()
  const total = sheet.getByRole('status').getByText('1d20')
  await total.waitFor()
  const after = await place()
  expect(after).toEqual(before)
  const shown = await total.boundingBox()
  expect(shown?.y).toBeGreaterThanOrEqual((after?.y ?? 0) + (after?.height ?? Infinity))
})

test.each([844, 750])(
  'on a phone that lies on its side, %i pixels wide, half of the height is for sheet and log, and no box makes it zoom in',
  async (width) => {
    const height = 340
    const page = await browser.open(`${server.url}/?host`, {
      viewport: { width, height },
      isMobile: true,
      hasTouch: true,
    })
    const letters = () =>
      page.evaluate<number>(`Math.min(...[...document.querySelectorAll('.input')]
        .map((box) => parseFloat(getComputedStyle(box).fontSize)))`)
    expect(await letters()).toBeGreaterThanOrEqual(16)
    await page.getByLabel('Your name').fill('Ada')
    await page.getByRole('button', { name: 'Start the game' }).tap()
    const chat = page.getByRole('button', { name: 'Chat', exact: true })
    await page.getByRole('group', { name: 'The map on the table' }).waitFor()
    if (await chat.isVisible()) await chat.tap()
    expect((await page.getByRole('log').boundingBox())?.height).toBeGreaterThan(height / 2)

    await page.getByRole('button', { name: 'Character', exact: true }).tap()
    const sheet = page.getByRole('complementary', { name: 'Character sheet' })
    await sheet.getByLabel('Character name').fill('Ada the Bold')
    await sheet.getByRole('button', { name: 'Level Up' }).tap()
    const levelUp = sheet.getByRole('dialog', { name: 'Level up' })
    await levelUp.waitFor()
    expect((await levelUp.boundingBox())?.height).toBeGreaterThan(height / 3)
    await levelUp.getByRole('button', { name: 'Cancel' }).tap()
    await sheet.evaluate((panel) => panel.scrollTo(0, panel.scrollHeight))
    const tabs = await sheet.getByRole('tablist').boundingBox()
    const foot = await sheet.locator('footer').boundingBox()
    const between = (foot?.y ?? 0) - (tabs?.y ?? 0) - (tabs?.height ?? 0)
    expect(between).toBeGreaterThan(height / 2)
    expect(await letters()).toBeGreaterThanOrEqual(16)
  },
)
