// Who gets to the operator's desk in a browser, and how little of it is shown to whoever was given little.
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page, Route } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DeskSummary, Permission } from '../protocol/index.ts'
import { NOT_HUMAN } from '../service/accounts/frame.ts'
import { ROLES } from '../service/accounts/staff/permissions.ts'
import { barriers } from './browser.ts'
import { type Desk, expectFit, NARROW, row, startDesk, WIDE } from './desk-page.ts'
import { PASSWORD, signIn } from './relayed.ts'

let desk: Desk
/** Of somebody whose rights change. */
let kit: Page
beforeAll(async () => {
  desk = await startDesk()
  await desk.send('/admin/api/account', { id: 'kit', permissions: ['audit.view'] })
  kit = await desk.open(await signIn(desk.service.url, 'kit'), NARROW)
})
afterAll(() => desk?.stop())

test('staff sign in on the page itself, with a code on a new device, and learn when the desk isn’t theirs', async () => {
  const page = await desk.browser.open(`${desk.service.url}/admin/`, { viewport: NARROW })
  await page.getByText('Sign in with your admin account.').waitFor()
  expect(await page.evaluate('document.activeElement.id')).toBe('login')
  const go = page.getByRole('button', { name: /^(Sign in|Finish signing in)$/ })
  await page.keyboard.type('gus')
  await page.getByLabel('Password').fill('nine lanterns')
  await go.click()
  await page.getByText('Wrong username/email or password.').waitFor()

  const check = (route: Route) => route.fulfill({ status: 400, json: NOT_HUMAN })
  await page.route('**/api/auth/login', check)
  await page.getByLabel('Password').fill(PASSWORD)
  await go.click()
  await page.getByText(NOT_HUMAN.error).waitFor()
  await page.getByRole('link', { name: '/sign-in' }).waitFor()
  await expectFit(page)
  await page.unroute('**/api/auth/login', check)

  await go.click()
  await page.getByText(/^New device: we emailed a 6-digit code to .+@example\.org\.$/).waitFor()
  const code = page.getByLabel('Code from the email')
  await code.fill('000000')
  await go.click()
  await page.getByText('That code didn’t work').waitFor()
  await code.fill(mailedCode())
  await code.press('Enter')
  await page.getByText('This account doesn’t have access to the admin console.').waitFor()
  expect(await page.getByText('Signed in as Gus.').isVisible()).toBe(true)
  await expectFit(page)
  await page.getByRole('button', { name: 'Sign out' }).click()
  await page.getByText('Sign in with your admin account.').waitFor()
})

/** Out of the newest letter. */
function mailedCode(): string {
  const outbox = join(desk.service.data, 'accounts', 'outbox')
  const newest = readdirSync(outbox).sort().at(-1) ?? ''
  return /^ +(\d{6})$/m.exec(readFileSync(join(outbox, newest), 'utf8'))?.[1] ?? ''
}

const SHOP = ['Add to the shop', 'Change', 'Remove', 'Set the pick', 'How it is offered']

test.each<[Permission[], string[], string[]]>([
  [['users.view'], [], []],
  [['users.email'], [], ['Download marketing list (.csv)']],
  [['users.view', 'users.email'], [], ['Download marketing list (.csv)', 'Show']],
  [['users.view', 'users.tier'], [], ['Membership']],
  [['users.view', 'users.admin'], [], ['Role', 'No access', 'Has access', 'Permissions…']],
  [['users.view', 'users.moderate'], [], ['Suspend…']],
  [['users.view', 'users.reset'], [], ['Send reset link']],
  [['shop.manage'], ['Shop'], SHOP],
  [['users.view', 'shop.manage'], ['Shop'], ['Items…', ...SHOP]],
  [['community.moderate'], ['Shop requests'], []],
  [['discord.manage'], ['Discord'], ['Set up the Discord server']],
  [['games.view'], [], []],
  [['games.view', 'games.stop'], [], ['Stop game']],
  [['tickets.view', 'tickets.reply', 'reports.view', 'reports.act'], [], []],
  [[...ROLES.moderator.grants], ['Shop requests'], ['Suspend…']],
  [['users.tier', 'users.moderate', 'games.stop', 'audit.view', 'server.restart'], [], []],
])('%j open their own part of the page and nothing else', async (permissions, parts, controls) => {
  await desk.send('/admin/api/account', { id: 'kit', permissions })
  await kit.reload()
  await kit.getByText(`Signed in as Kit. You have: ${permissions.join(', ')}.`).waitFor()
  // The games are drawn after the accounts, and at once after them whatever needs no answer of its own.
  await kit.locator('#games:visible, #no-games:visible').waitFor()
  const shown = (selector: string) =>
    kit.evaluate<string[]>(`Array.from(document.querySelectorAll('#desk ${selector}'))
      .filter((each) => each.checkVisibility())
      .map((each) => each.ariaLabel ?? each.textContent)`)
  await expect
    .poll(() => shown('h2'))
    .toEqual(['Terminal', 'Games running now', 'Accounts', ...parts])
  const names = (await shown(':is(button, a.button, .rows select):not(:disabled)')).map((name) =>
    name.replace(/ of \w+$/, '').replace(/How .+ is/, 'How it is'),
  )
  expect([...new Set(names)]).toEqual(['Refresh', ...controls])
  const may = (key: Permission) => permissions.includes(key)
  expect(await kit.locator('#accounts [data-id]').count()).toBe(may('users.view') ? 4 : 0)
  expect(await kit.locator('#games [data-id]').count()).toBe(may('games.view') ? 2 : 0)
  expect(await barriers(kit)).toEqual([])
})

test('of ten thousand accounts only those nearby are drawn, and every one can be searched for', async () => {
  const page = await desk.open()
  await page.route('**/admin/api/summary', async (route) => {
    const response = await route.fetch()
    const summary: DeskSummary = await response.json()
    const accounts = Array.from({ length: 10_000 }, (_, place) => ({
      ...summary.accounts[1],
      id: `${place}`,
      username: `Guest ${place}`,
    }))
    await route.fulfill({ response, json: { ...summary, accounts } })
  })
  await page.reload()
  page.on('dialog', (question) => question.accept())
  const reset = row(page, 'Guest 7').getByRole('button', { name: 'Send reset link' })
  await reset.hover()
  const scrolled = await page.evaluate('scrollY')
  await reset.click()
  await page.getByText('No such account.').waitFor()
  // Said where one looks, and not where the list ends.
  expect(await page.evaluate('scrollY')).toBe(scrolled)
  // As the browser's own search does.
  expect(await page.evaluate("find('Guest 7654')")).toBe(true)
  await row(page, 'Guest 7654').waitFor()
  const place = await row(page, 'Guest 7654').boundingBox()
  expect(Math.abs((place?.y ?? 0) - WIDE.height / 2)).toBeLessThan(WIDE.height / 2)
  const rows = page.locator('#accounts [data-id]')
  await expect
    .poll(async () => {
      await page.evaluate(`document.querySelector('#accounts').scrollIntoView({ block: 'end' })`)
      return rows.last().getAttribute('data-id')
    })
    .toBe('9999')
  expect(await rows.count()).toBeLessThan(200)
})
