// A player's own character, from the first press to the next level, as it is made at the table.
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Browser, barriers, startBrowser } from './browser.ts'
import { type GameServer, removeData, startServer } from './game-server.ts'
import { type Player, sitDown } from './player.ts'

let server: GameServer
let browser: Browser
let gm: Player
beforeAll(async () => {
  server = await startServer()
  browser = await startBrowser()
  gm = await sitDown(server.url, 'Ada', { gameName: 'The Salt Cellar', systemId: 'srd-5-2' })
})
afterAll(async () => {
  gm?.close()
  await browser?.close()
  await server?.stop()
  removeData(server)
})

async function join(name: string, options = {}): Promise<Page> {
  const page = await browser.open(`${server.url}/game/table-1`, options)
  await page.getByLabel('Your name').fill(name)
  await page.getByRole('button', { name: 'Join The Salt Cellar' }).click()
  await page.getByRole('heading', { name: 'The Salt Cellar' }).waitFor()
  return page
}

const PIXEL = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

test('a player puts a condition and a picture on their character, and everybody sees both', async () => {
  const page = await join('Wren')
  const block = page.getByRole('region', { name: 'Conditions' })
  await block.getByRole('button', { name: '+ Add' }).click()
  const picker = block.getByRole('dialog', { name: 'Add an effect to you' })
  await picker.getByLabel('Condition or effect').selectOption('Poisoned')
  await picker.getByLabel('Note').fill('bad oysters')
  await picker.getByLabel('Rounds').fill('x2')
  expect(await barriers(page)).toEqual([])
  await picker.getByRole('button', { name: 'Add' }).click()
  await block.getByText('Poisoned: bad oysters2r').waitFor()
  expect(gm.last('encounter')?.combatants[0]?.effects).toMatchObject([
    { ref: 'poisoned', note: 'bad oysters', rounds: 2 },
  ])
  await block.getByRole('button', { name: 'Remove Poisoned' }).click()
  await block.getByText('Nothing on you right now.').waitFor()

  const portrait = page.getByRole('button', { name: 'Choose a picture for your character' })
  await page.locator('input[type=file]').setInputFiles({
    name: `${'ü'.repeat(80)}.png`,
    mimeType: 'image/png',
    buffer: PIXEL,
  })
  await portrait.locator('img').waitFor()
  expect(gm.last('players')?.find(({ name }) => name === 'Wren')?.portrait).toMatch(/\.png$/)
  expect(browser.faults).toEqual([])
})
