// How a GM runs the table beside the map, in the browsers of a GM and of a player.
import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import { barriers } from './browser.ts'
import { browser } from './own-browser.ts'
import { server } from './own-server.ts'

let gm: Page
let player: Page

async function sit(page: Page, name: string): Promise<void> {
  await page.getByLabel('Your name').fill(name)
  await page.getByRole('button', { name: /^(Join|Start)/ }).click()
  await page.getByRole('heading', { name: 'Crypt' }).waitFor()
}

beforeAll(async () => {
  gm = await browser.open(`${server.url}/?host`)
  await gm.getByLabel('Game name').fill('Crypt')
  await gm.getByLabel('Rules').selectOption('srd-5-2')
  await sit(gm, 'Ada')
  player = await browser.open(gm.url())
  await sit(player, 'Corin')
  await player.getByLabel('Character name').fill('Corin Vey')
  // The browser's own questions, all answered with yes.
  gm.on('dialog', (question) => question.accept())
})

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const field = (page: Page, name: string) =>
  page.getByLabel(name, { exact: true }).filter({ visible: true })
const card = (name: string) => gm.getByRole('listitem').filter({ hasText: name })

test('a GM and a player change one sheet at once, and both changes stay', async () => {
  await button(gm, 'Sheets').click()
  // Its GM has a sheet too, and has made nothing of it.
  await gm.getByText(/^1 character ·/).waitFor()
  await card('Corin Vey').getByTitle('Open the full sheet').click()
  await field(gm, 'Raise Temporary HP').click()
  await field(player, 'Raise Heroic Inspiration').click()
  for (const page of [gm, player]) {
    await expect.poll(() => field(page, 'Temporary HP').inputValue()).toBe('1')
    await expect.poll(() => field(page, 'Heroic Inspiration').inputValue()).toBe('1')
  }
  expect(await barriers(gm)).toEqual([])
  // Closed before the change would have been sent by itself.
  await field(gm, 'Raise Temporary HP').click()
  await button(gm, '← Party').click()
  await expect.poll(() => field(player, 'Temporary HP').inputValue()).toBe('2')
})

test('a hit that the GM takes is not undone by what they change on their own sheet', async () => {
  await button(gm, 'Character').click()
  await field(gm, 'Character name').fill('Ada Marsh')
  await button(gm, 'Sheets').click()
  const own = card('Ada (GM)')
  await own.getByLabel('Amount of Hit Points').fill('a4')
  await own.getByLabel('Amount of Hit Points').press('Enter')
  await own.getByText('6 / 10').waitFor()
  await button(gm, 'Character').click()
  await field(gm, 'Raise Temporary HP').click()
  await button(gm, 'Sheets').click()
  await own.getByText('6 / 10').waitFor()
  await button(gm, 'Character').click()
  await expect.poll(() => field(gm, 'Temporary HP').inputValue()).toBe('1')
  await gm.getByRole('img', { name: 'Hit Points: 6 of 10' }).waitFor()
})

test('everybody reads the table’s own word for a thing until the GM puts the old one back', async () => {
  await button(gm, 'GM').click()
  await button(gm, 'Rename things').click()
  await field(gm, 'What this table calls Heroic Inspiration').fill('Luck')
  await field(gm, 'What this table calls Heroic Inspiration').press('Enter')
  await player.getByText('Luck').waitFor()
  await field(gm, 'What this table calls Hit Points').fill('Grit')
  await field(gm, 'What this table calls Hit Points').press('Enter')
  await player.getByRole('img', { name: /^Grit: / }).waitFor()
  expect(await barriers(gm)).toEqual([])
  await button(gm, 'Reset all 2').click()
  await player.getByText('Heroic Inspiration').waitFor()
  await button(gm, 'Hide').click()
})

test('a copy of the game is saved, brought back as another game, and handed to the cloud page', async () => {
  const saved = gm.waitForEvent('download')
  await button(gm, 'Save a copy').click()
  const file = await (await saved).path()
  const chooser = gm.waitForEvent('filechooser')
  await button(gm, 'Restore from a file').click()
  await (await chooser).setFiles(file)
  await gm.getByText('The game is back. “Crypt” is in the server browser with 2 seats.').waitFor()

  const page = `<p></p><script>
    addEventListener('message', ({ source, data }) => {
      if (source === opener) document.querySelector('p').append(data.type, data.backup)
    })
    opener.postMessage({ type: 'quorvell-cloud-ready' }, '*')
  </script>`
  await gm.context().route('**/cloud', (route) => {
    return route.fulfill({ contentType: 'text/html', body: page })
  })
  const cloud = gm.waitForEvent('popup')
  await button(gm, '☁️ Save to my cloud').click()
  const handed = (await cloud).locator('p')
  const copy = JSON.parse(readFileSync(file, 'utf8'))
  await expect.poll(() => handed.textContent()).toContain('quorvell-backup')
  const received = JSON.parse((await handed.textContent())?.replace('quorvell-backup', '') ?? '')
  expect(received.table).toEqual(copy.table)
})

test('a player is muted, sent away for a while and let in again', async () => {
  await gm.getByRole('button', { name: /^At the table/ }).click()
  await gm.getByLabel('Who').selectOption('Corin')
  await button(gm, 'Mute').click()
  await player.getByText('The GM has muted you.').waitFor()
  await button(gm, 'Let them speak').click()
  await gm.getByLabel('Who').selectOption('Corin')
  await button(gm, 'Time out').click()
  await player.getByText('You can rejoin in 15 minutes.').waitFor()
  await gm.getByText('back in 15 minutes · by Ada').waitFor()
  expect(await barriers(gm)).toEqual([])
  await button(gm, 'Let them back').click()
  await button(player, 'Back to the start').click()
  await player
    .getByRole('button', { name: /^Crypt/ })
    .first()
    .click()
  await sit(player, 'Corin')
})

test('whoever reports somebody at home is told who would read it, and led there', async () => {
  const told: string[] = []
  player.once('dialog', (question) => {
    told.push(`${question.type()}: ${question.message()}`)
    return question.accept()
  })
  await player.getByRole('button', { name: /^At the table/ }).click()
  const led = player.waitForEvent('popup')
  await button(player, 'Report Ada').click()
  const desk = await led
  await desk.waitForURL(/\/faq#ask$/)
  await desk.close()
  expect(told).toEqual([expect.stringMatching(/^confirm: .*\/faq#ask$/)])
})

test('a password that the GM types and enters locks the table', async () => {
  await field(gm, 'Password').fill('open sesame')
  await field(gm, 'Password').press('Enter')
  await player.getByLabel('Password protected').waitFor()
  const typed = () => field(gm, 'Password').inputValue()
  await expect.poll(typed).toBe('')
  // Whoever thinks of a better one types on.
  await gm.keyboard.type('open')
  expect(await typed()).toBe('open')
  await field(gm, 'Password').fill('')
  await button(gm, 'Remove password').click()
  await player.getByLabel('Password protected').waitFor({ state: 'detached' })
})

test('a table for 12 is never one for 1 on the way', async () => {
  await field(gm, 'Seats').pressSequentially('12', { delay: 200 })
  await player.getByText('The GM set this table to seat 12.').waitFor()
  expect(await player.getByText('The GM set this table to seat 1.').count()).toBe(0)
  expect(await field(gm, 'Seats').inputValue()).toBe('12')
  // Whoever comes back to it types a new number, not one behind the old.
  await field(gm, 'Game name').click()
  await field(gm, 'Seats').click()
  await gm.keyboard.type('8')
  expect(await field(gm, 'Seats').inputValue()).toBe('8')
})

test('a deleted game is gone for everybody, and its GM doesn’t make it anew', async () => {
  await button(gm, 'Delete this game…').click()
  await field(gm, 'Type the game’s name to delete it').fill('Crypt ')
  await button(gm, 'Delete it for good').click()
  await field(gm, 'Your name').waitFor()
  await player.getByText('The host deleted this game.').waitFor()
  await gm.reload()
  await field(gm, 'Your name').waitFor()
  // The copy is where it was said to be, and whose it is.
  await gm.getByRole('tab', { name: 'Recent (1)' }).click()
  await gm.getByRole('button', { name: /^Crypt/ }).click()
  await gm.getByRole('button', { name: 'Join Crypt' }).click()
  await button(gm, 'Sheets').click()
  await card('Corin Vey').waitFor()
  expect(browser.faults).toEqual([])
})
