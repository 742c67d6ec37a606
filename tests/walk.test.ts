// An evening's beginning as people have it on their screens: the GM prepares a map with the mouse, one friend plays
// by touch on a phone, and another never leaves the keyboard.
import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import { barriers, hostSalt, joinSalt } from './browser.ts'
import { browser } from './own-browser.ts'
import { server } from './own-server.ts'

/**
 * The tests share these three pages and build on each other in order: the first puts down the
 * token that the third moves, and the last looks at faults from all before it.
 */
let gm: Page
let touching: Page
let typing: Page

beforeAll(async () => {
  gm = await hostSalt(browser, server.url)
  // Joining needs the GM's page, so the game must be hosted first.
  touching = await joinSalt(browser, gm, 'Bram', {
    viewport: { width: 390, height: 800 },
    hasTouch: true,
  })
  typing = await joinSalt(browser, gm, 'Corin', {
    viewport: { width: 1100, height: 800 },
    colorScheme: 'light',
  })
})

/**
 * Only the beginning of the button's name has to fit, so more may follow the token's name.
 */
const token = (page: Page, name: string) =>
  page.getByRole('button', { name: new RegExp(`^${name}`) })

/** Where the middle of something is on its page, in pixels. */
async function middle(thing: ReturnType<typeof token>): Promise<{ x: number; y: number }> {
  const box = await thing.boundingBox()
  if (!box) throw new Error('It isn’t on the page.')
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 }
}

async function drag(page: Page, from: { x: number; y: number }, by: { x: number; y: number }) {
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  // Five moves instead of one jump, so a drag of 150 pixels passes a point every 30, as a hand's
  // would.
  await page.mouse.move(from.x + by.x, from.y + by.y, { steps: 5 })
  await page.mouse.up()
}

test('the GM puts a map up, walls it, and moves the tokens that everybody sees', async () => {
  // The waiting starts before the click and is awaited after it. Awaited here, it would hold up
  // the very click that opens the chooser.
  const file = gm.waitForEvent('filechooser')
  await gm.getByRole('button', { name: 'Add a map' }).click()
  await (await file).setFiles('web/public/banner.png')
  await touching.getByRole('img', { name: 'banner.png' }).waitFor()

  await gm.getByRole('button', { name: 'Tokens' }).click()
  for (const name of ['Bram', 'Corin']) {
    await gm.getByRole('button', { name, exact: true }).click()
    await token(gm, name).waitFor()
  }
  await gm.getByRole('button', { name: 'Tokens' }).click()

  const before = await middle(token(touching, 'Corin'))
  await drag(gm, await middle(token(gm, 'Corin')), { x: 150, y: 0 })
  // The move reaches the phone through the server, so its position is asked for until it fits. The
  // phone may show the map at another scale, so 50 pixels are enough for the GM's 150.
  await expect
    .poll(async () => (await middle(token(touching, 'Corin'))).x)
    .toBeGreaterThan(before.x + 50)

  // Measured again, since the token has just moved. With its middle at 400, 300, the wall runs
  // from 460, 180 down to 460, 420, to the right of Corin, who later walks left.
  const corin = await middle(token(gm, 'Corin'))
  await gm.getByRole('button', { name: 'Wall', exact: true }).click()
  await drag(gm, { x: corin.x + 60, y: corin.y - 120 }, { x: 0, y: 240 })
  await gm.getByRole('button', { name: 'Look', exact: true }).click()
  await gm.getByRole('button', { name: 'Stretch this wall' }).first().waitFor()
})

test('on a phone a friend rolls beside the map, arms a character by touch and strikes', async () => {
  await touching.getByTitle('Roll 1d6').tap()
  await touching.getByRole('status').getByText('1d6').waitFor()
  await touching.getByRole('button', { name: 'Character', exact: true }).tap()
  await touching.getByLabel('Character name').fill('Bram Alder')
  const weapons = touching.getByRole('region', { name: 'Weapons' })
  await weapons.getByRole('button', { name: '+ Add' }).tap()
  await weapons.getByLabel('Search').fill('longsw')
  // Without `exact`, this name would also match the button `+ Add`.
  await weapons.getByRole('button', { name: 'Add', exact: true }).tap()
  await weapons.getByRole('button', { name: 'Done' }).tap()
  await weapons.getByRole('button', { name: /^Attack/ }).tap()
  // Looked for on the GM's page, so the attack has gone from the phone to the table. It must bear
  // the character's new name, not the player's.
  const card = gm.getByRole('log').getByRole('article').filter({ hasText: 'Longsword · Attack' })
  await card.getByText('Bram Alder').waitFor()
  expect(await barriers(touching)).toEqual([])
})

test('another friend walks, talks and casts without a mouse', async () => {
  const { keyboard } = typing
  // No field has been focused yet, so this first Enter has to lead to the chat. The second one
  // sends.
  await keyboard.press('Enter')
  await keyboard.type('Is that a door?')
  await keyboard.press('Enter')
  await gm.getByText('Is that a door?').waitFor()
  // Who listens to a phone hears it too, with the sheet over the chat.
  await touching.getByRole('log').getByText('Corin: Is that a door?').waitFor()

  const before = await middle(token(gm, 'Corin'))
  await token(typing, 'Corin').focus()
  await keyboard.press('ArrowLeft')
  await expect.poll(async () => (await middle(token(gm, 'Corin'))).x).toBeLessThan(before.x - 10)

  await typing.getByRole('button', { name: 'Character', exact: true }).press('Enter')
  // Pressing on a locator focuses it first, and the next press goes to whatever tab has the focus
  // by then. Two steps right lead from Play to Magic, and two steps left lead back to the attack.
  await typing.getByRole('tab', { name: 'Play' }).press('ArrowRight')
  await keyboard.press('ArrowRight')
  const sheet = typing.getByRole('complementary', { name: 'Character sheet' })
  await sheet.getByLabel('Search').first().focus()
  await keyboard.type('fire bolt')
  const found = sheet.getByRole('listitem').filter({ hasText: 'Fire Bolt' })
  await found.getByRole('button', { name: 'Add' }).press('Enter')
  await typing.getByRole('tab', { name: 'Magic' }).press('ArrowLeft')
  await keyboard.press('ArrowLeft')
  await sheet.getByRole('button', { name: /^Attack/ }).press('Enter')
  await gm.getByText('Fire Bolt · Attack').waitFor()
  expect(await barriers(typing)).toEqual([])
})

test('what somebody types while the network is gone reaches the table once it is back', async () => {
  // Comes before the network is cut, because failed requests would be faults too.
  expect(browser.faults).toEqual([])
  const name = typing.getByLabel('Character name')
  await typing.context().setOffline(true)
  await name.fill('Corin Vey')
  // Gives the change time to be sent and fail, so that it has to be sent again once the line is
  // back.
  await typing.waitForTimeout(1000)
  await typing.context().setOffline(false)
  await touching.getByRole('button', { name: 'More' }).tap()
  await touching.getByRole('menuitem', { name: /At the table/ }).tap()
  // Seen on Bram's phone, the name must have passed through the server. The typing page must still
  // have it too, and not an older one that came with the reconnection.
  await touching.getByText('Corin Vey').first().waitFor()
  expect(await name.inputValue()).toBe('Corin Vey')
})
