// An evening on a phone: its line stalls, dies without a word and comes back, and whoever holds it goes on playing.
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { barriers, hostSalt } from './browser.ts'
import { type Line, startLine } from './line.ts'
import { browser } from './own-browser.ts'
import { server } from './own-server.ts'

let line: Line
let gm: Page
let phone: Page

beforeAll(async () => {
  line = await startLine(server.port)
  gm = await hostSalt(browser, server.url)
  phone = await browser.open(gm.url().replace(server.url, line.url), {
    viewport: { width: 390, height: 844 },
    hasTouch: true,
  })
  await phone.getByLabel('Your name').fill('Bram')
  await phone.getByRole('button', { name: 'Join Salt' }).tap()
  await part('Character').tap()
  await phone.getByLabel('Character name').fill('Bram Alder')
})
afterAll(async () => {
  line?.close()
})

const part = (name: string) => phone.getByRole('button', { name, exact: true })
const sheet = () => phone.getByRole('complementary', { name: 'Character sheet' })
const lost = () => phone.getByText('Connection lost')
const rolls = (name: string) => gm.getByRole('log').getByRole('article').filter({ hasText: name })

test('while the line stalls, a potion is drunk once however often it is pressed', async () => {
  await phone.getByRole('tab', { name: 'Gear' }).tap()
  const gear = phone.getByRole('region', { name: 'Inventory' })
  await gear.getByRole('button', { name: '+ Add' }).tap()
  await gear.getByLabel('Search').fill('potion of healing')
  const add = gear.getByRole('button', { name: 'Add', exact: true }).first()
  for (let potions = 0; potions < 3; potions++) await add.tap()
  await gear.getByRole('button', { name: 'Done' }).tap()
  await gear.getByText('×3').waitFor()

  const drink = gear.getByRole('button', { name: /^Drink/ })
  line.hold()
  for (let presses = 0; presses < 3; presses++) await drink.dispatchEvent('click')
  await sheet().getByText('Your roll is on its way…').waitFor()
  expect(await drink.getAttribute('aria-busy')).toBe('true')
  // Elsewhere and back, it is another button for the same thing.
  await phone.getByRole('tab', { name: 'Play' }).tap()
  await phone.getByRole('tab', { name: 'Gear' }).tap()
  await drink.tap()
  line.goOn()
  await gear.getByText('×2').waitFor()
  await expect.poll(() => drink.getAttribute('aria-busy')).toBe(null)
  expect(await rolls('Potion of Healing').count()).toBe(1)
})

test('a line that died is given up within seconds, and what was said into it is offered again', async () => {
  await part('Chat').tap()
  line.die()
  await phone.getByLabel('Message').fill('Is that a door?')
  await phone.getByLabel('Message').press('Enter')
  await phone.getByText('On its way…', { exact: true }).waitFor()
  const again = phone.getByRole('button', { name: 'Say it again' })
  await again.waitFor({ timeout: 6000 })
  expect(await barriers(phone)).toEqual([])
  await again.tap()
  await gm.getByText('Is that a door?').waitFor()
  await again.waitFor({ state: 'detached' })
})

test('what the table heard before the line was lost isn’t asked for twice', async () => {
  await part('Character').tap()
  await phone.getByRole('tab', { name: 'Play' }).tap()
  line.deafen()
  await phone.getByTitle('Roll Initiative').tap()
  // The roll itself, over the next line.
  await sheet().getByRole('status').getByText('Initiative').waitFor({ timeout: 6000 })
  expect(await rolls('Initiative').count()).toBe(1)
})

test('whoever goes up a level over a line that dies isn’t offered the next one', async () => {
  await phone.getByRole('button', { name: 'Level Up' }).tap()
  const dialog = phone.getByRole('dialog', { name: 'Level up' })
  line.deafen()
  await dialog.getByRole('button', { name: /^Take/ }).tap()
  await dialog.waitFor({ state: 'detached', timeout: 8000 })
  await gm.getByText('Bram Alder reached level 2').waitFor()
})

test('a roll that was pressed and one that was typed meanwhile both come to their end', async () => {
  line.hold()
  await phone.getByTitle('Roll Initiative').tap()
  await sheet().getByText('Your roll is on its way…').waitFor()
  await part('Chat').tap()
  await phone.getByLabel('Message').fill('/r 1d6 Luck')
  await phone.getByLabel('Message').press('Enter')
  line.goOn()
  await rolls('Luck').waitFor()
  await part('Character').tap()
  // Only what lasts is said.
  await phone.waitForTimeout(400)
  expect(await sheet().getByText('Your roll is on its way…').count()).toBe(0)
})

test('a cast spell and rolled scores are seen to be on their way while the line stalls', async () => {
  await phone.getByRole('tab', { name: 'Character' }).tap()
  await phone.getByLabel('Class', { exact: true }).selectOption('Wizard')
  await phone.getByRole('tab', { name: 'Magic' }).tap()
  const spells = phone.getByRole('region', { name: 'Spells you know' })
  await spells.getByRole('button', { name: '+ Add' }).tap()
  await spells.getByLabel('Search').fill('magic missile')
  await spells.getByRole('button', { name: 'Add', exact: true }).tap()
  await spells.getByRole('button', { name: 'Done' }).tap()
  const cast = spells.getByRole('button', { name: 'Cast…' })
  await cast.tap()
  line.hold()
  await phone.getByRole('button', { name: /^Level 1/ }).tap()
  expect(await phone.getByText('Cast at which level?').count()).toBe(0)
  expect(await cast.getAttribute('aria-busy')).toBe('true')
  line.goOn()
  await spells.getByText('Cast at level 1').waitFor()

  phone.once('dialog', (question) => question.accept())
  await phone.getByRole('button', { name: 'Rebuild' }).tap()
  const next = phone.getByRole('button', { name: 'Next' })
  for (const choice of ['Wizard', 'High Elf', 'Sage']) {
    await phone.getByRole('radio', { name: choice }).tap()
    await next.tap()
  }
  await phone.getByRole('button', { name: 'Roll the dice' }).tap()
  line.hold()
  await phone.getByRole('button', { name: 'Roll', exact: true }).tap()
  await phone.getByRole('button', { name: 'Back' }).tap()
  await next.tap()
  expect(await phone.getByRole('button', { name: 'Rolling…' }).isDisabled()).toBe(true)
  line.goOn()
  await phone.getByRole('button', { name: 'Roll again' }).waitFor()
  for (let steps = 0; steps < 3; steps++) await phone.getByRole('button', { name: 'Back' }).tap()
  await phone.getByRole('button', { name: 'Cancel' }).tap()
  await phone.getByRole('tab', { name: 'Play' }).tap()
})

test('without a line the sheet says so and rolls nothing, but is still written on', async () => {
  line.hold()
  line.cut()
  await lost().waitFor()
  expect(await phone.getByTitle('Roll Initiative').isDisabled()).toBe(true)
  await phone.getByLabel('Character name').fill('Bram the Dry')
  line.goOn()
  await lost().waitFor({ state: 'detached' })
  await gm.getByRole('button', { name: /^At the table/ }).click()
  await gm.getByText('Bram the Dry').waitFor()
  await phone.getByTitle('Roll Initiative').tap()
  await rolls('Bram the Dry').waitFor()
})

test('a panel that is first opened without a line opens with the next one', async () => {
  const guest = await browser.open(phone.url(), { viewport: { width: 390, height: 844 } })
  await guest.getByLabel('Your name').fill('Corin')
  await guest.getByRole('button', { name: 'Join Salt' }).click()
  await guest.getByRole('heading', { name: 'Salt' }).waitFor()
  line.hold()
  line.cut()
  await guest.getByText('Connection lost').waitFor()
  await guest.getByRole('button', { name: 'Party', exact: true }).click()
  await guest.getByText('One moment…').waitFor()
  line.goOn()
  await guest.getByRole('heading', { name: 'The party', exact: true }).waitFor()
  await guest.close()
})

test('a password that never reached the table stays typed, and the next press sets it', async () => {
  const host = await hostSalt(browser, line.url)
  await host.getByRole('button', { name: /^At the table/ }).click()
  await host.getByLabel('Password', { exact: true }).fill('hush')
  line.hold()
  await host.getByRole('button', { name: 'Set password' }).click()
  line.cut()
  await host.getByText('Connection lost').waitFor()
  line.goOn()
  await host.getByText('That never reached the table. Try again.').waitFor()
  await host.getByRole('button', { name: 'Set password' }).click()
  await host.getByRole('button', { name: 'Remove password' }).waitFor()
  await host.close()
})

test('a phone that wakes up on a dead line shows within seconds what happened meanwhile', async () => {
  await part('Map').tap()
  await phone.locator('.status-pill.online').waitFor()
  line.die()
  await gm.getByRole('button', { name: 'Encounter', exact: true }).click()
  await gm.getByRole('button', { name: 'Add the party' }).click()
  await gm.getByRole('button', { name: 'Roll initiative' }).click()
  await gm.getByRole('heading', { name: 'Round 1' }).waitFor()
  expect(await phone.getByText('Round 1').count()).toBe(0)
  await phone.evaluate("document.dispatchEvent(new Event('visibilitychange'))")
  await phone.getByText('Round 1').waitFor({ timeout: 4000 })
})

test('a press that was heard over a line that died leaves no complaint behind', async () => {
  await phone.getByRole('button', { name: /Reaction/ }).tap()
  line.deafen()
  await phone.keyboard.press('Enter')
  await phone.getByRole('button', { name: 'Reaction used' }).waitFor()
  // A complaint would come with what happened meanwhile.
  await phone.waitForTimeout(400)
  expect(await phone.getByText('answer was lost').count()).toBe(0)
  // The browser itself reports every connection that failed.
  expect(browser.faults.filter((fault) => !/WebSocket|net::/.test(fault))).toEqual([])
})
