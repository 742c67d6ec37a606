// A game finds its way into its GM's cloud and back, through everything that stands in between: the window that the
// game opens, the bot check, the code that a new device is mailed, and a provider that mails it.
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { exportTable } from '../play/store/backup.ts'
import { playedRoom } from '../play/store/fixtures/played-room.ts'
import { hashPassword } from '../service/accounts/passwords/hash.ts'
import { ASKING_STAND_IN, answerBotCheck } from '../tools/stand-ins/bot-check.ts'
import { CERTIFICATE, startMailServer } from '../tools/stand-ins/mail-server.ts'
import { type Browser, barriers, startBrowser } from './browser.ts'
import { type GameServer, removeData, startServer } from './game-server.ts'

const PASSWORD = 'nine lanterns under the bridge'

const accounts = mkdtempSync(join(tmpdir(), 'accounts-'))
let provider: Awaited<ReturnType<typeof startMailServer>>
let server: GameServer
let browser: Browser

beforeAll(async () => {
  provider = await startMailServer({ secure: true })
  const passwordHash = await hashPassword(PASSWORD, '')
  const ann = { id: 'ann', username: 'Ann', email: 'ann@example.com', passwordHash }
  const login = { user: 'quorvell@example.org', pass: 'open sesame' }
  const files = {
    accounts: { version: 1, accounts: [{ ...ann, tier: 'pro', emailVerified: true }] },
    email: { host: 'localhost', port: provider.port, ...login },
    turnstile: { siteKey: 'the widget’s', secretKey: 'the server’s' },
  }
  for (const [name, held] of Object.entries(files)) {
    writeFileSync(join(accounts, `${name}.json`), JSON.stringify(held))
  }
  server = await startServer({
    node: ASKING_STAND_IN,
    env: {
      QUORVELL_ACCOUNTS: 'on',
      QUORVELL_ACCOUNTS_DIR: accounts,
      NODE_EXTRA_CA_CERTS: CERTIFICATE,
    },
  })
  browser = await startBrowser()
})
afterAll(async () => {
  await browser?.close()
  await server?.stop()
  provider?.close()
  removeData(server)
  rmSync(accounts, { recursive: true })
})

const gamePage = (service: string, backup: string) => ({
  contentType: 'text/html; charset=utf-8',
  body: `<button>Save</button><script type="application/json">${backup}</script><script>
    document.querySelector('button').onclick = () => {
      const cloud = open('${service}/cloud', 'quorvell-cloud', 'width=560,height=700')
      onmessage = ({ source, origin, data }) => {
        if (source !== cloud || data.type !== 'quorvell-cloud-ready') return
        const backup = document.querySelector('script').textContent
        cloud.postMessage({ type: 'quorvell-backup', backup }, origin)
      }
    }</script>`,
})

test('a game is kept from the window that it opened, and brought back from another', async () => {
  const room = { ...playedRoom(), systemId: 'kessary', name: 'The Salt Cellar' }
  const backup = JSON.stringify(exportTable(room), null, 2)
  const game = await browser.open(`${server.url}/icon.svg`)
  await answerBotCheck(game.context())
  // Anybody's server, which knows no accounts.
  const page = gamePage(server.url, backup)
  await game.route('http://game.example/', (route) => route.fulfill(page))
  await game.goto('http://game.example/')
  const [cloud] = await Promise.all([game.waitForEvent('popup'), game.getByRole('button').click()])

  const save = cloud.getByRole('button', { name: 'Save to my cloud' })
  await cloud.getByText('Save “The Salt Cellar” (').waitFor()
  expect(await save.isDisabled()).toBe(true)
  expect(await cloud.getByLabel('6-digit code from the email').isVisible()).toBe(false)
  expect(await barriers(cloud)).toEqual([])
  await cloud.getByLabel('Username or email').fill('ann')
  await cloud.getByLabel('Password').fill('a guess')
  await cloud.getByText('Somebody is there.').waitFor()
  await cloud.keyboard.press('Enter')
  await cloud.locator('[data-look=bad]').waitFor()
  await cloud.getByLabel('Password').fill(PASSWORD)
  await cloud.keyboard.press('Enter')
  const emailed = cloud.getByText('New device: we emailed a code to a•••@example.com.')
  await emailed.waitFor()
  // The mail is gone, and the page must not be loaded anew.
  await cloud.getByRole('button', { name: 'Sign in again' }).click()
  await cloud.getByText('Somebody is there.').waitFor()
  await cloud.getByRole('button', { name: 'Sign in', exact: true }).click()
  await emailed.waitFor()
  await expect.poll(() => provider.mails.length).toBe(2)
  const [, code = ''] = /^ +(\d{6})$/m.exec(provider.mails[1]?.text ?? '') ?? []
  await cloud.keyboard.type(code)
  await cloud.keyboard.press('Enter')
  await save.click()
  await cloud.getByText('Saved. You can close this window.').waitFor()

  // Another day.
  const later = await cloud.context().newPage()
  await later.goto(`${server.url}/cloud`)
  const [download] = await Promise.all([
    later.waitForEvent('download'),
    later.getByRole('button', { name: 'Download' }).click(),
  ])
  expect(download.suggestedFilename()).toBe('The Salt Cellar.quorvell.json')
  const file = readFileSync(await download.path(), 'utf8')
  expect(file).toBe(backup)
  const restored = await later.evaluate(async (body) => {
    const answer = await fetch('/api/tables/restore', { method: 'POST', body })
    return answer.json()
  }, file)
  expect(restored).toMatchObject({ ok: true, name: 'The Salt Cellar', seats: room.seats.size })

  await later.getByRole('button', { name: 'Delete' }).click()
  await later.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await later.getByText('No games in your cloud yet.').waitFor()
  expect(await barriers(later)).toEqual([])
})
