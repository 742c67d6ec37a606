// An update as it is published, unpacked where an app puts it, and played on. It brings no library folders, so
// whatever the server looks for while it runs must have come inside.
import {
  existsSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { throwAwayKey } from '../desktop/update/fixtures/keys.ts'
import { verify } from '../desktop/update/signing.ts'
import { record, text } from '../ground/input/read.ts'
import { unpackTo, verifyFolder } from '../ground/payload.ts'
import { writePayload } from '../tools/write-payload.ts'
import { hostSalt, startBrowser } from './browser.ts'
import { type GameServer, removeData, startServer } from './game-server.ts'
import { sitDown } from './player.ts'

const home = mkdtempSync(join(tmpdir(), 'payload-'))
const folder = join(home, '0.4.81')
const node = [join(folder, 'server', 'start.js')]
const { privateKey, trusted } = throwAwayKey()
let server: GameServer

beforeAll(async () => {
  const [key, file] = [join(home, 'key.pem'), join(home, 'quorvell-0.4.81.payload')]
  writeFileSync(key, privateKey)
  // Whoever took it would trust nobody who could send them another one.
  const said = await writePayload('0.4.81', key, file).catch(({ message }) => text(message))
  expect(existsSync(file)).toBe(false)
  vi.stubEnv('QUORVELL_UPDATE_KEYS', /QUORVELL_UPDATE_KEYS=(\S+)/.exec(said ?? '')?.[1])
  vi.stubEnv('QUORVELL_OPERATOR', 'Ann "Salt" & Sons')
  vi.stubEnv('QUORVELL_SUPPORT_EMAIL', 'help@quorvell.example')
  await writePayload('0.4.81', key, file)
  await unpackTo(readFileSync(file), folder)
  server = await startServer({ node })
})
afterAll(async () => {
  await server.stop()
  removeData(server)
  rmSync(home, { recursive: true })
  vi.unstubAllEnvs()
})

test('an update is signed, whole, and of the version that it was packed as', async () => {
  const held = verifyFolder(folder)
  expect(held).toMatchObject({ ok: true, header: { version: '0.4.81' } })
  expect(verify(held.ok && held.header, [trusted])).toEqual({ ok: true, keyId: trusted.id })
  const status = await fetch(`${server.url}/api/status`)
  expect(await status.json()).toMatchObject({ app: 'quorvell', version: '0.4.81' })
})

test('its own pages say who runs the service and where to write to them', async () => {
  const page = async (path: string) => (await fetch(server.url + path)).text()
  expect(await page('/faq')).toContain('mailto:help@quorvell.example')
  expect(await page('/eula')).toContain('between you and Ann &quot;Salt&quot; &amp; Sons')
})

test('a table on it has its dice, its rules, its files and its page', async () => {
  const ann = await sitDown(server.url, 'Ann')
  ann.say('roll', { formula: '2d6' })
  await ann.until(() => ann.lines().some(({ type }) => type === 'roll'))
  const backup = await fetch(`${server.url}/api/tables/table-1/backup`, {
    headers: { 'x-seat-token': ann.token },
  })
  // Read in a thread, which is a file of its own.
  const restored = await fetch(`${server.url}/api/tables/restore`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: await backup.text(),
  })
  const answer = record(await restored.json())
  expect(answer).toMatchObject({ ok: true, seats: 1 })
  const back = await sitDown(server.url, 'Ann', { roomId: text(answer.id), token: ann.token })
  expect(back.reply.history.at(-1)).toMatchObject({ type: 'roll' })
  for (const player of [ann, back]) player.close()

  const browser = await startBrowser()
  const page = await browser.open(`${server.url}/?host`)
  await page.getByLabel('Rules').selectOption('SRD 5.2')
  await browser.close()
  expect(browser.faults).toEqual([])
})

/** As a build does after any change: the script has another name, by which the others know it. */
function buildAnew(): void {
  const page = join(folder, 'web', 'dist', 'index.html')
  const assets = join(folder, 'web', 'dist', 'assets')
  const [, name = ''] = /assets\/(index-[\w-]+)\.js/.exec(readFileSync(page, 'utf8')) ?? []
  const scripts = readdirSync(assets).filter((file) => file.endsWith('.js'))
  for (const file of [page, ...scripts.map((script) => join(assets, script))]) {
    writeFileSync(file, readFileSync(file, 'utf8').replaceAll(name, 'index-newer'))
  }
  renameSync(join(assets, `${name}.js`), join(assets, 'index-newer.js'))
}

test('a page that is open during an update loads itself anew, once nothing half-typed would be lost', async () => {
  const browser = await startBrowser()
  const page = await hostSalt(browser, server.url)
  const message = page.getByLabel('Message')
  await message.fill('The lantern')
  const loads = vi.fn()
  page.on('load', loads)
  // Bo's browser stores nothing, so his seat is known to this page alone.
  const bo = await browser.open(page.url())
  await bo.evaluate('Storage.prototype.getItem = Storage.prototype.setItem = undefined')
  await bo.getByLabel('Your name').fill('Bo')
  await bo.getByRole('button', { name: 'Join Salt' }).click()
  await bo.getByRole('heading', { name: 'Salt' }).waitFor()
  const loadsOfBo = vi.fn()
  bo.on('load', loadsOfBo)
  // Cy's has never sat down anywhere, and so has no seat to lose.
  const cy = await browser.open(server.url)
  const config = { enabled: true, tiers: [] }
  await cy.route('**/api/auth/config', (route) => route.fulfill({ json: config }))
  const account = { username: 'Cy', tier: 'free' }
  await cy.route('**/api/auth/me', (route) => route.fulfill({ json: { account } }))
  await cy.reload()
  // The next build gives every script another name.
  await cy.route('**/AccountDialog-*', (route) => route.fulfill({ status: 404 }))
  const profile = cy.getByRole('button', { name: 'View profile' })
  await profile.waitFor()

  await server.stop()
  buildAnew()
  server = await startServer({ data: server.data, port: server.port, node })
  const asked = page.waitForResponse('**/index.html')
  await (await asked).finished()
  await page.waitForTimeout(2500)
  expect(loads).not.toHaveBeenCalled()

  await message.press('Enter')
  await expect.poll(() => loads.mock.calls.length).toBe(1)
  await page.getByRole('log').getByText('The lantern').waitFor()
  await page.getByRole('button', { name: /^GM/ }).first().click()
  expect(loadsOfBo).not.toHaveBeenCalled()
  await Promise.all([cy.waitForEvent('load'), profile.click()])
  await browser.close()
})
