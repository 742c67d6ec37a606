// After a fight: the party shares what it found, spends it, and learns from it. A GM and a player on their own pages,
// and one more friend at the table.
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { barriers, hostSalt, joinSalt } from './browser.ts'
import { browser } from './own-browser.ts'
import { server } from './own-server.ts'
import { type Player, sitDown } from './player.ts'

let gm: Page
let bram: Page
let corin: Player
beforeAll(async () => {
  gm = await hostSalt(browser, server.url)
  const phone = { viewport: { width: 390, height: 800 }, hasTouch: true }
  bram = await joinSalt(browser, gm, 'Bram', { ...phone, colorScheme: 'light' })
  corin = await sitDown(server.url, 'Corin', { roomId: gm.url().split('/').at(-1) })
  await corin.ask('character:save', { character: null })
  for (const page of [gm, bram]) {
    await page.getByRole('button', { name: 'Party', exact: true }).click()
  }
})
afterAll(async () => {
  corin?.close()
})

const tab = (page: Page, name: string) => page.getByRole('tab', { name })
const line = (page: Page, name: string) => page.getByRole('listitem').filter({ hasText: name })
const held = (page: Page) => page.locator('.coin-counts dd').allTextContents()

test('what is put into the pot is split, taken, thrown away and given', async () => {
  await bram.getByRole('button', { name: '+ Add' }).tap()
  await bram.getByRole('textbox', { name: 'Gold' }).fill('9')
  await bram.getByRole('textbox', { name: 'Copper' }).fill('1')
  await bram.getByPlaceholder('…and/or an item').fill('  Silver ring ')
  await bram.getByRole('button', { name: 'Into the pot' }).tap()
  await corin.ask('party:add', { name: 'Wet ledger', quantity: 3 })
  await gm.getByText('3 × Wet ledger', { exact: true }).waitFor()
  expect([...(await barriers(gm)), ...(await barriers(bram))]).toEqual([])

  const split = gm.getByRole('button', { name: /^Split between/ })
  expect(await split.textContent()).toBe('Split between nobody')
  await gm.getByRole('button', { name: 'Everyone' }).click()
  await split.and(gm.getByText('Split between 2')).click()
  // Nine gold pieces are four for each of them and ten silver pieces, and one copper piece is over.
  await expect.poll(() => held(bram)).toEqual(['0', '0', '0', '0', '1'])
  const fields = () => corin.last('character:changed')?.character.fields
  await expect.poll(fields).toMatchObject({ gp: 4, sp: 5 })

  await line(bram, 'Silver ring').getByRole('button', { name: 'Take' }).tap()
  await gm.getByRole('button', { name: 'Throw away Wet ledger' }).click()
  await bram.getByText('Nothing in the pot.').waitFor()

  await gm.getByText('Give something to one person').click()
  await gm.getByLabel('Who gets it').selectOption('Corin')
  await gm.getByRole('textbox', { name: 'Gold' }).fill('50')
  await gm.getByRole('button', { name: 'Hand it over' }).click()
  await corin.until(() => corin.last('character:changed')?.character.fields.gp === 54, 'the gift')
})

test('a GM names the shop and its prices, a player buys there, and it vanishes when it shuts', async () => {
  expect(await tab(bram, 'Shop').count()).toBe(0)
  await tab(gm, 'Shop').click()
  await gm.getByLabel('What the shop is called').pressSequentially('The Trading Post')
  for (const name of ['Rope', 'Antitoxin', 'Acid']) {
    await gm.getByLabel('Search the books').fill(name)
    await gm.getByRole('list', { name: 'In the books' }).getByRole('button').first().click()
  }
  await gm.getByLabel('Price of Rope').fill('30')
  await gm.getByLabel('Left of Rope').fill('12')
  await gm.getByLabel('Left of Rope').press('Enter')
  await gm.getByText('3 SP · 12 left').waitFor()
  // Both at once: neither brings the other back.
  await gm.evaluate(`for (const name of ['Antitoxin', 'Acid'])
    document.querySelector('[aria-label="Take ' + name + ' off the shelf"]').click()`)
  await gm.getByRole('button', { name: 'Closed' }).click()

  await tab(bram, 'Shop').tap()
  await bram.getByRole('heading', { name: 'The Trading Post' }).waitFor()
  expect(await bram.getByRole('list', { name: 'On the shelves' }).locator('b').count()).toBe(1)
  await line(bram, 'Rope').getByRole('button', { name: 'Buy' }).tap()
  await bram.getByText('Bought.', { exact: true }).waitFor()
  await gm.getByText('3 SP · 11 left').waitFor()
  expect([...(await barriers(gm)), ...(await barriers(bram))]).toEqual([])

  await gm.getByRole('button', { name: 'Open', exact: true }).click()
  await bram.getByText('What the party has').waitFor()
  expect(await tab(bram, 'Shop').count()).toBe(0)
})

test('the GM is told what a fight was worth and gives it to whom they choose', async () => {
  await tab(gm, 'Experience').click()
  const ask = gm.getByRole('button', { name: 'What was that fight worth?' })
  await ask.click()
  await gm.getByText('Nothing in the fight is dead yet.').waitFor()
  await gm.getByRole('button', { name: 'Encounter' }).click()
  await gm.getByRole('searchbox').fill('ogre')
  await line(gm, 'Ogre').getByRole('button', { name: 'Add' }).first().click()
  await gm.getByLabel(/HP \/ /).fill('0')
  await gm.keyboard.press('Enter')
  await gm.getByRole('button', { name: 'Party', exact: true }).click()
  await tab(gm, 'Experience').click()
  await ask.click()
  await gm.getByText('450 XP for Ogre.').waitFor()
  expect(await gm.getByLabel('Experience each').inputValue()).toBe('225')

  await gm.getByRole('button', { name: 'Corin' }).click()
  const amount = gm.getByLabel('Experience each')
  const give = gm.getByRole('button', { name: 'Give it' })
  await amount.fill('1,000')
  await give.click()
  await gm.getByText('How much?').waitFor()
  expect(await amount.inputValue()).toBe('')
  await amount.fill('300')
  await gm.getByLabel('What for').fill('the ogre')
  await give.click()
  await corin.until(() => corin.last('character:changed')?.character.fields.xp === 300, 'of it')
  expect(browser.faults).toEqual([])
})
