// The right side of the app's first window, its sheets, and the whole of it in both sizes that count.
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { UninstallResult } from '../desktop/bridge-contract.ts'
import { allowanceFor } from '../ground/tiers.ts'
import type { PublicAccount } from '../protocol/index.ts'
import { barriers } from './browser.ts'
import { ada, calmApp, game, hosting, pack, SERVICE, shared, unshared } from './calm-app.ts'
import { type Answers, launcherOpener } from './launcher-window.ts'
import { browser } from './own-browser.ts'

let launcher: Awaited<ReturnType<typeof launcherOpener>>
beforeAll(async () => {
  launcher = await launcherOpener(browser)
})
afterAll(async () => {
  launcher?.remove()
  expect(browser?.faults).toEqual([])
})

const guest: Partial<Answers> = { 'account:me': () => ({ ok: true, account: null }) }
const GUEST = 'Playing as a guest. You can host on this machine without an account.'

test('signing in happens in the browser, once, and can be called off', async () => {
  let answer = (_: Awaited<ReturnType<Answers['account:signInWithBrowser']>>) => {}
  const answers: Partial<Answers> = {
    ...guest,
    'account:signInWithBrowser': () =>
      new Promise((resolve) => {
        answer = resolve
      }),
  }
  const { page, asked } = await launcher.open({ answers })
  const about = page.locator('#membership')
  const strip = page.locator('#strip')
  await expect.poll(() => about.innerText()).toBe(GUEST)
  expect(await page.locator('#ladder').innerText()).toMatch(
    /^Guest\s+no account\s+Free Member\s+not available yet/,
  )

  await strip.getByRole('button', { name: 'Create account' }).dblclick()
  await strip.getByRole('button', { name: 'Waiting for your browser…' }).waitFor()
  expect(await about.innerText()).toContain('We opened play.quorvell.example in your browser.')
  await strip.getByRole('button', { name: 'Cancel' }).click()
  await expect.poll(() => asked).toContain('account:cancelBrowserSignIn')
  answer({ ok: false, error: '', cancelled: true })
  await expect.poll(() => about.innerText()).toBe(GUEST)

  await strip.getByRole('button', { name: 'Sign in' }).press('Enter')
  await strip.getByRole('button', { name: 'Cancel' }).waitFor()
  await page.keyboard.press('Enter')
  await expect
    .poll(() => asked.filter((each) => each.endsWith('cancelBrowserSignIn')).length)
    .toBe(2)
  answer({ ok: false, error: 'That sign-in took too long. Press Sign in again.' })
  await about.getByText('That sign-in took too long.').waitFor()

  await strip.getByRole('button', { name: 'Sign in' }).click()
  await strip.getByRole('button', { name: 'Cancel' }).waitFor()
  answer({ ok: true, account: { ...ada, emailVerified: false } })
  await strip.getByText('Pro', { exact: true }).waitFor()
  await page.locator('.yours').getByText('yours').waitFor()
  await about.getByRole('button', { name: 'Send the link again' }).click()
  const sent = about.getByRole('button', { name: 'Sent — check your inbox' })
  expect(await sent.isDisabled()).toBe(true)

  await strip.getByRole('button', { name: 'Sign out' }).click()
  await strip.getByText('Guest').waitFor()
  expect(asked.filter((each) => each.startsWith('account:signInWith'))).toEqual([
    'account:signInWithBrowser "sign-up"',
    'account:signInWithBrowser "sign-in"',
    'account:signInWithBrowser "sign-in"',
  ])
})

test('whoever comes back from their browser finds what they settled there', async () => {
  let account: PublicAccount = { ...ada, emailVerified: false, tier: 'free' }
  const refusal = 'confirm your email address first'
  const { page } = await launcher.open({
    answers: {
      'account:me': () => ({ ok: true, account, allowance: allowanceFor(account.tier) }),
      'server:state': () => ({ ...hosting, tier: 'free' }),
      'relay:start': () => ({ ...unshared, status: 'failed', detail: refusal }),
    },
  })
  await page.getByText('your email isn’t confirmed yet').waitFor()
  await page.getByRole('button', { name: 'Share', exact: true }).click()
  await page.getByRole('alert').getByText(refusal).waitFor()
  account = ada
  await page.evaluate(`dispatchEvent(new Event('focus'))`)
  await page.getByText('Signed in. Thank you for playing.').waitFor()
  await page.getByText('Your game runs on as it began.').waitFor()
  expect(await page.getByText(refusal).count()).toBe(0)
})

test('offline, and with an app that answers nothing, a game can still be hosted', async () => {
  const offline = () => ({ ok: false, offline: true, error: 'The service didn’t answer.' }) as const
  const { page } = await launcher.open({
    answers: { 'account:me': offline, 'account:config': offline },
  })
  await page.getByText('Offline — can’t reach the service. Hosting still works.').waitFor()

  const broken = Object.fromEntries(
    Object.keys(calmApp).map((channel) => [channel, () => Promise.reject(new Error('No.'))]),
  )
  const alone = await launcher.open({ answers: { ...broken, 'server:start': () => hosting } })
  await alone.page.getByText('No saved games yet. Press Host Game and start one.').waitFor()
  await alone.page.getByRole('button', { name: 'Host Game' }).click()
  await alone.page.getByRole('status').getByText('Hosting').waitFor()
})

test('game systems say whether they work, and what to mend', async () => {
  const problems = [41, null, 73].map((line) => ({ line, column: null, message: `<b>vigour</b>` }))
  const broken = pack('Saltbound', { source: 'yours', ok: false, problems, more: 2 })
  let yours = [broken, pack('Lost', { source: 'yours', ok: false, readable: false, id: null })]
  const answers: Partial<Answers> = {
    'systems:list': () => ({ folder: '', yours, builtIn: [pack('SRD 5.2')] }),
    'systems:create': (name) =>
      name === 'Salt'
        ? { ok: false, error: 'There is one already.' }
        : { ok: true, file: '', id: '', name },
  }
  const { page, push, asked } = await launcher.open({ answers })
  await page.getByText('2 of yours need fixing.').waitFor()
  await page.getByRole('button', { name: 'Make or edit a game system' }).click()
  const sheet = page.getByRole('dialog', { name: 'Game systems' })
  const first = sheet.getByRole('listitem').filter({ hasText: 'Saltbound' })
  expect((await first.innerText()).split('\n').filter(Boolean)).toEqual([
    'Saltbound',
    'Edit',
    'needs fixing',
    'Line 41: <b>vigour</b>',
    '<b>vigour</b>',
    'Line 73: <b>vigour</b>',
    '…and 2 more. Fixing the first usually clears some of the rest.',
  ])
  for (const name of ['Edit', 'Fix the file', 'Make my own version']) {
    await sheet.getByRole('button', { name }).click()
  }
  await expect
    .poll(() => asked)
    .toEqual(
      expect.arrayContaining([
        'systems:edit "Saltbound"',
        'systems:open "Lost.json"',
        'systems:edit "start"',
      ]),
    )

  const name = sheet.getByLabel('The name of your game')
  const said = sheet.getByRole('alert')
  await name.press('Enter')
  await said.getByText('Give it a name first.').waitFor()
  await name.fill(' Salt ')
  await name.press('Enter')
  await said.getByText('There is one already.').waitFor()
  await name.fill('Kessary')
  await sheet.getByLabel('Roll a handful of dice').check()
  await sheet.getByRole('button', { name: 'Make it' }).click()
  await expect.poll(() => name.inputValue()).toBe('')
  expect(asked).toContain('systems:create "Kessary" true')

  yours = [broken]
  await push('systems:changed', undefined)
  await page.mouse.click(5, 5)
  await sheet.waitFor({ state: 'hidden' })
  await page.getByText('1 of yours needs fixing.').waitFor()
})

test('leaving tells what goes and what stays, and can be tried again', async () => {
  const removed: UninstallResult = { ok: true, removed: 3, kept: [], failed: [], handedOff: false }
  const results = [
    { ...removed, failed: [{ entry: '<i>Cache', why: 'it is in use' }] },
    { ...removed, kept: ['tables'], says: ['sudo apt remove quorvell'] },
  ]
  const answers: Partial<Answers> = {
    'uninstall:survey': async () => ({
      ...(await calmApp['uninstall:survey']()),
      games: 1,
      systems: 0,
      hasAccountKey: false,
      bytes: 1000,
    }),
    'uninstall:run': () => results.shift() ?? Promise.reject(new Error('No.')),
  }
  const { page, asked } = await launcher.open({ answers })
  const open = page.getByRole('button', { name: 'Uninstall' })
  await open.click()
  const sheet = page.getByRole('dialog', { name: 'Uninstall Quorvell' })
  const what = sheet.getByRole('status')
  await expect
    .poll(() => what.innerText())
    .toBe(
      'This removes Quorvell and about 1 MB it has downloaded and cached.\nIt keeps 1 saved game unless you say otherwise below.',
    )
  await sheet.getByLabel('Also delete my games').check()
  await sheet.getByRole('button', { name: 'Uninstall' }).click()
  await sheet.getByText('· <i>Cache — it is in use').waitFor()
  await sheet.getByLabel('Also delete my games').uncheck()
  await sheet.getByRole('button', { name: 'Try again' }).click()
  await what.getByText('Everything Quorvell made here is gone, apart from what you kept.').waitFor()
  await sheet.getByText('sudo apt remove quorvell').waitFor()
  expect(asked.filter((each) => each.startsWith('uninstall:run'))).toEqual([
    'uninstall:run {"keepGames":false}',
    'uninstall:run {"keepGames":true}',
  ])

  await sheet.getByRole('button', { name: 'Close' }).last().click()
  await open.click()
  await sheet.getByRole('button', { name: 'Uninstall' }).click()
  await what.getByText('Some of it is still in use').waitFor()
})

test('the app has the last word on how big a game opens', async () => {
  const answers: Partial<Answers> = { 'window:choose': () => ({ ok: false, chosen: 'fit' }) }
  const { page, asked } = await launcher.open({ answers })
  const size = page.getByLabel('How big it opens')
  await page.getByText('Your screen is 1920 × 1040.').waitFor()
  await size.selectOption('Fullscreen — no title bar')
  await page.getByText('That could not be saved').waitFor()
  expect(await size.inputValue()).toBe('fit')
  expect(asked).toContain('window:choose "fullscreen"')
  expect(await page.locator('#facts').innerText()).toMatch(
    /Game version\s+1\.6\.2[\s\S]*Chromium\s+156/,
  )
  await page.getByRole('button', { name: 'Terms' }).click()
  await expect.poll(() => asked).toContain(`shell:openExternal "${SERVICE}/terms"`)
})

test.each([
  [1180, 780],
  [960, 640],
])('at %d by %d nothing scrolls and everybody can use it', async (width, height) => {
  const six = Array.from({ length: 6 }, (_, at) => game(`The Long Winter ${at}`, { savedAt: 1 }))
  const saved: Partial<Answers> = { 'games:saved': () => ({ ok: true, games: six }) }
  const states: [Partial<Answers>, string?][] = [
    [{ ...saved, 'server:state': () => hosting, 'relay:state': () => shared }],
    [{ ...saved, ...guest }],
    [{}, 'Make or edit a game system'],
    [{}, 'Uninstall'],
  ]
  for (const [answers, press] of states) {
    const { page } = await launcher.open({ answers, width, height })
    await page.getByText('© 2026 Quorvell').waitFor()
    if (press) await page.getByRole('button', { name: press }).click()
    const cut = await page.evaluate(`[...document.querySelectorAll('html, main, aside, dialog')]
      .filter((each) => each.scrollHeight > each.clientHeight).map((each) => each.outerHTML.slice(0, 80))`)
    expect(cut).toEqual([])
    expect(await barriers(page)).toEqual([])
  }
})
