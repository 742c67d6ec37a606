// The community's server beside the running service: a member connects in a browser, agrees to the rules and grabs a
// table, and neither a crash of the service nor one of Discord leaves a channel behind.
import { copyFileSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { noAccounts } from '../service/accounts/no-accounts.ts'
import { createDiscord } from '../service/discord/index.ts'
import { type Discord, startDiscord } from '../tools/stand-ins/discord.ts'
import { barriers } from './browser.ts'
import { type GameServer, removeData, startServer } from './game-server.ts'
import { browser } from './own-browser.ts'
import { type Service, startService } from './relayed.ts'

/**
 * What the setup leaves behind in its folder. Both files are copied into the service's data before
 * it starts.
 */
const FILES = ['discord.json', 'discord-state.json']

let discord: Discord
let service: Service
/**
 * At first the same server as service. After the crash it is the one started in its place, while
 * service goes on giving the data folder and the port.
 */
let running: GameServer
let page: Page
let env: Record<string, string>

beforeAll(async () => {
  discord = await startDiscord()
  env = {
    QUORVELL_CHILD: '1',
    QUORVELL_DISCORD_ORIGIN: discord.url,
    QUORVELL_DISCORD_INVITE: 'https://discord.example/invite',
  }
  // The setup has to be done before the service starts, since the service is given its files.
  const prepared = await setUp()
  service = await startService(undefined, {
    env,
    member: { admin: true },
    prepare(dir) {
      for (const file of FILES) copyFileSync(join(prepared, file), join(dir, file))
    },
  })
  rmSync(prepared, { recursive: true })
  running = service
  // Without another address it takes this one for its own.
  discord.service = `http://localhost:${service.port}`
  page = await browser.open(`${discord.service}/icon.svg`)
  const [name = '', value = ''] = service.cookie.split('=')
  await page.context().addCookies([{ name, value, url: discord.service }])
})
afterAll(async () => {
  // Stops whichever server is up now. The data belongs to service in either case and is removed
  // after that.
  await running?.stop()
  discord?.close()
  removeData(service)
})

/** What the operator's button does, before there is a service that could be asked. */
async function setUp(): Promise<string> {
  const dir = mkdtempSync(join(tmpdir(), 'discord-'))
  writeFileSync(join(dir, 'discord.json'), JSON.stringify(discord.settings))
  // Needed for the setup alone, which runs in this process. The service gets the same address
  // through env, so the stub is taken back right after.
  vi.stubEnv('QUORVELL_DISCORD_ORIGIN', discord.url)
  const answer = await createDiscord({ auth: noAccounts(), dir, site: discord.url }).runSetup()
  vi.unstubAllEnvs()
  // A setup with so much as a warning stops here, before any test builds on it.
  expect(answer).toMatchObject({ ok: true, warnings: [] })
  return dir
}

/**
 * Counts the channels whose name ends in Game, such as "Ada's Game".
 */
const tables = () =>
  [...discord.guild.channels.values()].filter(({ name }) => name.endsWith('Game')).length

test('a member connects in the browser, and is on the server with their role', async () => {
  const ada = discord.person('Ada')
  discord.visitor = ada
  await page.goto(`${discord.service}/community`)
  await page.getByRole('link', { name: 'Connect Discord for your role' }).click()
  await page.getByRole('heading', { name: 'Discord connected' }).waitFor()
  expect(await barriers(page)).toEqual([])
  await page.getByRole('link', { name: 'Open Discord' }).click()
  await page.getByText('You are Ada. 🌟 Ultimate, 👑 Owner').waitFor()
  await page.getByRole('button', { name: 'let me in' }).click()
  await page.getByRole('status').getByText('Welcome in!').waitFor()
  await page.getByText('✨┃supporters').first().waitFor()
})

test('what the team announces on the forum stands on the server too', async () => {
  const data = { board: 'announcements', title: 'A new map', body: 'It snows in Kessary.' }
  // Sent with the cookies of the page's context, and thus as the signed-in member, whom the setup
  // made an admin.
  const posted = await page.request.post(`${discord.service}/api/community/thread`, { data })
  expect(posted.status()).toBe(200)
  // A Map keeps the order of insertion, so the last value is the newest message. Before there is
  // one the result is undefined, and the poll goes on.
  const newest = () => [...discord.guild.messages.values()].at(-1)?.embeds[0]
  await expect.poll(newest).toMatchObject({ title: 'A new map', description: data.body })
})

test('whoever disconnects on the forum has no role of ours left', async () => {
  await page.goto(`${discord.service}/community`)
  await page.getByText('Connected as Ada — your membership role follows you.').waitFor()
  expect(await barriers(page)).toEqual([])
  await page.getByRole('button', { name: 'Disconnect' }).click()
  await page.getByRole('link', { name: 'Connect Discord for your role' }).waitFor()
  await page.goto(`${discord.url}/channels/${discord.guild.id}`)
  await page.getByText('You are Ada.').waitFor()
  // count() doesn't wait, so the line before must first see that the page is there. Otherwise 0
  // could simply mean that nothing had been drawn yet.
  expect(await page.getByText('🌟 Ultimate, 👑 Owner').count()).toBe(0)
})

test('a table outlives a crash of the service, and goes when its last guest has gone', async () => {
  const grab = page.getByRole('heading', { name: '➕ Grab a Table' })
  // Takes the first button after the heading in the order of the document. The page is still at
  // the server's channels, where the test before left it.
  await grab.locator('xpath=following::button[1]').click()
  await expect.poll(tables).toBe(1)
  await page.goto(`${discord.url}/channels/${discord.guild.id}`)
  await page.getByRole('heading', { name: "Ada's Game" }).waitFor()

  // Killed and not stopped, so the service has no chance to tidy up or say goodbye.
  await running.kill()
  const accounts = join(service.data, 'accounts')
  // The same data and port, so the new server finds what the old one stored and the addresses in
  // use stay valid. The accounts are switched on by hand, as startServer is called here without
  // startService.
  running = await startServer({
    data: service.data,
    port: service.port,
    env: { ...env, QUORVELL_ACCOUNTS: 'on', QUORVELL_ACCOUNTS_DIR: accounts },
  })
  // The new server must be connected to Discord before a button is pressed, or nobody would be
  // there to answer.
  await expect.poll(() => discord.gateway.lines()).toBe(1)
  // The table was made by the server that was killed. That its button still works shows that the
  // new one knows the table as its own.
  await page.getByRole('button', { name: 'Lock / Unlock' }).click()
  await page.getByRole('status').getByText('Locked.').waitFor()
  expect(tables()).toBe(1)
  // Ada is the only guest, so her leaving empties the table and its channel must go.
  await page.getByRole('button', { name: 'Leave voice' }).click()
  await expect.poll(tables).toBe(0)
})
