// A game that moves to another computer: its GM, its players and what they own come along.
import { cpSync, mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { editorKey } from '../ground/packs/editor-key.ts'
import { withEditorKey } from '../protocol/index.ts'
import { barriers, hostSalt, joinSalt } from './browser.ts'
import { type GameServer, removeData, startServer } from './game-server.ts'
import { browser } from './own-browser.ts'
import { newToken, sitDown } from './player.ts'

let old: GameServer
let fresh: GameServer

beforeAll(async () => {
  ;[old, fresh] = await Promise.all([startServer(), startServer()])
})
afterAll(async () => {
  for (const server of [old, fresh]) {
    await server?.stop()
    removeData(server)
  }
})

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const field = (page: Page, name: string) => page.getByLabel(name, { exact: true })

test('a game that is brought back on another computer has its GM, and its players their seats', async () => {
  const gm = await hostSalt(browser, old.url)
  const player = await joinSalt(browser, gm, 'Corin')
  await field(player, 'Character name').fill('Corin Vey')
  await gm.getByRole('button', { name: /^At the table/ }).click()
  await gm.getByText('Corin Vey').first().waitFor()
  await button(gm, 'GM').click()
  const download = gm.waitForEvent('download')
  await button(gm, 'Save a copy').click()
  const file = await (await download).path()
  for (const page of [gm, player]) await page.close()

  const ada = await browser.open(`${fresh.url}/?host`)
  await field(ada, 'Your name').fill('Ada')
  await button(ada, 'Start the game').click()
  await button(ada, 'GM').click()
  const chooser = ada.waitForEvent('filechooser')
  await button(ada, 'Restore from a file').click()
  await (await chooser).setFiles(file)
  await ada.getByText('“Salt” is in the server browser with 2 seats.').waitFor()
  await button(ada, 'Leave').click()
  await ada.getByRole('tab', { name: /^Recent/ }).click()
  await ada.getByRole('button', { name: /^Salt/ }).click()
  await button(ada, 'Join Salt').click()
  await button(ada, 'GM').waitFor()

  const corin = await browser.open(ada.url())
  await field(corin, 'Your name').fill('Corin')
  await button(corin, 'Join Salt').click()
  await corin.getByText('the GM can give you your old seat').waitFor()
  await field(corin, 'Your name').fill('Corin again')
  await button(corin, 'Join Salt').click()
  await corin.getByRole('heading', { name: 'Salt' }).waitFor()

  await ada.getByRole('button', { name: /^At the table/ }).click()
  await ada.getByText('Is somebody back on another device?').click()
  const newcomers = ada.getByLabel('Who came back')
  expect(await newcomers.locator('option').allTextContents()).toEqual([
    'Pick somebody…',
    'Corin again',
  ])
  await newcomers.selectOption('Corin again')
  await ada.getByLabel('Their old seat').selectOption('Corin · Corin Vey')
  expect(await barriers(ada)).toEqual([])
  await button(ada, 'Give them this seat').click()
  await expect.poll(() => field(corin, 'Character name').inputValue()).toBe('Corin Vey')
  // The page goes by the seat's name from now on, also when it is loaded anew.
  await corin.reload()
  await expect.poll(() => field(corin, 'Character name').inputValue()).toBe('Corin Vey')
  await ada.getByText('Corin again', { exact: true }).waitFor({ state: 'detached' })
  expect(browser.faults).toEqual([])
})

test('whoever copies the folder leads their games on the new computer, and nobody else does by their name', async () => {
  for (const gameName of ['Crypt', 'Attic']) {
    const gm = await sitDown(old.url, 'Gia', { roomId: gameName.toLowerCase(), gameName })
    gm.close()
  }
  await old.stop()
  const data = mkdtempSync(join(tmpdir(), 'quorvell-copy-'))
  cpSync(old.data, data, { recursive: true })
  const moved = await startServer({ data })
  const taken = await fetch(`${moved.url}/api/editor/seat`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ id: 'crypt', name: 'Gia', code: newToken() }),
  })
  expect(taken.status).toBe(404)
  const visitor = await browser.open(`${moved.url}/game/crypt`)
  await visitor.getByText('No games are running here yet.').waitFor()
  await field(visitor, 'Your name').fill('Gia')
  await button(visitor, 'Join crypt').click()
  await visitor.getByText('Someone at this table is already called Gia.').waitFor()
  await visitor.getByText('If you are the GM, open the first address').waitFor()

  const gia = await browser.open(withEditorKey(moved.url, editorKey(data)))
  await gia.getByRole('button', { name: /^Crypt Gia’s table/ }).click()
  await gia.getByText('If you led Crypt, join as “Gia” to lead it again.').waitFor()
  await field(gia, 'Your name').fill('Gia')
  await button(gia, 'Join Crypt').click()
  await button(gia, 'GM').waitFor()
  // As the app opens a game, without the gate.
  await gia.goto(`${moved.url}/?game=attic`)
  await gia.getByRole('heading', { name: 'Attic' }).waitFor()
  await button(gia, 'GM').waitFor()
  expect(browser.faults).toEqual([])
  await moved.stop()
  removeData(moved)
})
