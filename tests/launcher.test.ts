// The app's first window in a real browser, before an app that answers whatever the test wants.
import type { Locator } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { ServerState, UpdateResult } from '../desktop/bridge-contract.ts'
import type { GameRecord } from '../protocol/index.ts'
import { calmApp, game, hosting, idle, SERVICE, shared, unshared } from './calm-app.ts'
import { type Answers, launcherOpener } from './launcher-window.ts'
import { browser } from './own-browser.ts'

let launcher: Awaited<ReturnType<typeof launcherOpener>>
beforeAll(async () => {
  launcher = await launcherOpener(browser)
})
afterAll(async () => {
  launcher?.remove()
  // Nothing fell over, and nothing was asked of anybody but the app.
  expect(browser?.faults).toEqual([])
})

const offer = {
  checked: true,
  available: true,
  current: '1.6.2',
  latest: '1.7.0',
  kind: 'payload',
  bytes: 968_704,
  url: `${SERVICE}/1.7.0`,
  sha256: 'a1',
  shell: '1.5.0',
  from: 'shipped',
  why: null,
} as const

/** What an element shows, line by line. */
const shown = async (place: Locator) => (await place.innerText()).split('\n').filter(Boolean)

test('the panel that opens with the window lifts by itself, or for whoever has no time', async () => {
  const { page } = await launcher.open({ opening: true })
  const panel = page.locator('#opening')
  await expect.poll(() => panel.innerText()).toContain('PLAY.QUORVELL.EXAMPLE')
  await page.clock.runFor(1700)
  await page.clock.runFor(950)
  expect(await panel.count()).toBe(0)

  const hurried = await launcher.open({ opening: true })
  await hurried.page.keyboard.press('Tab')
  await hurried.page.clock.runFor(950)
  expect(await hurried.page.locator('#opening').count()).toBe(0)
})

test('whether this computer hosts is said by word, and only what can be done can be pressed', async () => {
  const { page, push } = await launcher.open()
  const cases: [Partial<ServerState>, string, string][] = [
    [hosting, 'Hosting', 'Stop'],
    [{ ...hosting, external: true }, 'Already hosting', ''],
    [{ starting: true }, 'Starting…', 'Stop'],
    [{ error: 'Server stopped unexpectedly (code 75).' }, 'Stopped', 'Host Game'],
    [{}, 'Not hosting', 'Host Game'],
  ]
  for (const [state, words, action] of cases) {
    await push('server-state', { ...idle, ...state })
    expect(await page.locator('#state').innerText()).toBe(words)
    const buttons = page.locator('.run > button:enabled')
    expect((await buttons.allInnerTexts()).join()).toBe(action)
    const running = state.running === true
    expect(await page.getByText('http://192.168.1.20:31337').isVisible()).toBe(running)
    expect(await page.getByText('Let people join from anywhere').isVisible()).toBe(running)
    expect(await page.locator('#host-error').innerText()).toBe(state.error ?? '')
  }
})

test('a picked game is the one that is hosted, and picking it again lets go of it', async () => {
  const { page, push, asked } = await launcher.open()
  const games = page.locator('#saved')
  expect(await shown(games)).toEqual(
    expect.arrayContaining(['Kessary Nights', "Ada's table · password", '6 days ago']),
  )
  expect(await games.locator('b').allInnerTexts()).toEqual([
    'The Salt Cellar',
    'The Long Winter',
    'Kessary Nights',
    'Duel',
  ])
  await games.getByText('Duel').click()
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Host Game' }).waitFor()
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Host this game' }).click()
  await expect.poll(() => asked).toContain('server:start {"gameId":"duel"}')
  await page.getByRole('status').getByText('Hosting').waitFor()
  const looked = () => asked.filter((each) => each === 'games:saved').length
  await expect.poll(looked).toBe(2)
  // What was played meanwhile is saved by now.
  await push('server-state', { ...hosting, tableClosed: true })
  await expect.poll(looked).toBe(3)
  await push('server-state', idle)
  await expect.poll(looked).toBe(4)
})

test('whoever first hosts on Windows knows beforehand what it asks, and what to answer', async () => {
  const asks = 'Windows then asks whether others may reach Quorvell.'
  const info = { ...(await calmApp['app:info']()), platform: 'win32' }
  const first = await launcher.open({
    answers: { 'app:info': () => info, 'games:saved': () => ({ ok: true, games: [] }) },
  })
  await first.page.locator('#saved').getByText(asks).waitFor()
  // Making a game system starts the server too, and Windows asks only once.
  await first.page.getByRole('button', { name: 'Make or edit a game system' }).click()
  await first.page.getByRole('dialog').getByText(asks).waitFor()
  const later = await launcher.open({ answers: { 'app:info': () => info } })
  await later.page.getByText('Windows', { exact: true }).waitFor()
  expect(await later.page.getByText(asks).count()).toBe(0)
})

test('whoever comes back from their first game finds it', async () => {
  const games: GameRecord[] = []
  const { page } = await launcher.open({
    answers: { 'games:saved': () => ({ ok: true, games }) },
  })
  await page.getByText('No saved games yet.').waitFor()
  games.push(game('Salt'))
  await page.evaluate('dispatchEvent(new Event("focus"))')
  await page.locator('#saved').getByText('Salt').waitFor()
})

test('a host who takes long to answer is asked once', async () => {
  let answer = (_: { ok: true }) => {}
  const slow = new Promise<{ ok: true }>((resolve) => {
    answer = resolve
  })
  const { page, asked } = await launcher.open({ answers: { 'game:open': () => slow } })
  await page.getByLabel('Their code').fill('attic:31337')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Joining…', disabled: true }).waitFor()
  await page.keyboard.press('Enter')
  answer({ ok: true })
  await page.getByRole('button', { name: 'Join', exact: true }).waitFor()
  expect(asked.filter((each) => each.startsWith('game:open'))).toHaveLength(1)
})

test('a game is joined by its code, and a refusal says why', async () => {
  const why = 'That game is running Quorvell 0.5.0 and you have 0.4.0. Update to join it.'
  const answers: Partial<Answers> = {
    'game:open': (address) =>
      address.endsWith('K7Q2MX') ? { ok: true } : { ok: false, error: why },
  }
  const { page, asked } = await launcher.open({ answers })
  const field = page.getByLabel('Their code')
  const said = page.locator('#join-error')
  for (const [typed, sentence] of [
    [' ', 'Type the code the GM gave you.'],
    ['two words', /^That doesn’t look like a code/],
    ['attic:31337', why],
    [' k7q-2mx ', /^$/],
  ] as const) {
    await field.fill(typed)
    await field.press('Enter')
    await expect.poll(() => said.innerText()).toMatch(sentence)
  }
  expect(asked).toContain(`game:open "${SERVICE}/g/K7Q2MX"`)
})

test('public games are looked for every half a minute, and nobody loses their place', async () => {
  let games = calmApp['games:public']
  const { page, asked } = await launcher.open({ answers: { 'games:public': () => games() } })
  const list = page.locator('#public')
  await page.getByText('3 games being hosted right now').waitFor()
  expect(await shown(list)).toEqual(
    expect.arrayContaining(["Jonas's table · Fantasy d20 · password", '1 player']),
  )
  await list.getByRole('button', { name: 'The Glass Orchard' }).focus()
  games = () => ({ ok: true, games: [game('The Glass Orchard', { id: 'a b', online: 2 })] })
  await page.clock.runFor(30_000)
  await page.getByText('1 game being hosted right now').waitFor()
  await page.keyboard.press('Enter')
  await expect.poll(() => asked).toContain(`game:open "${SERVICE}/?game=a%20b"`)

  games = () => ({ ok: false, error: 'The network is down.' })
  await page.getByRole('button', { name: 'Refresh' }).click()
  await page.getByText('Couldn’t reach play.quorvell.example just now.').waitFor()
  expect(await shown(list)).toEqual([])
})

test('sharing says how it goes, and its link can be copied', async () => {
  const answers: Partial<Answers> = {
    'server:state': () => hosting,
    'relay:start': () => ({ ...unshared, status: 'connecting' }),
  }
  const { page, push, asked } = await launcher.open({ answers })
  const card = page.locator('#share')
  await card.getByRole('button', { name: 'Share' }).click()
  await card.getByText('Opening the door…').waitFor()
  expect(await card.getByRole('button', { name: 'Opening…' }).isDisabled()).toBe(true)

  await push('relay:state', { ...shared, players: 0 })
  expect(await shown(card)).toEqual([
    'Let people join from anywhere',
    'Read the code out, or send the link. It stops when you stop hosting.',
    'Stop sharing',
    'K7Q2MX',
    'Copy link',
    'Nobody has joined with it yet',
  ])
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await card.getByRole('button', { name: 'Copy link' }).click()
  await card.getByRole('button', { name: 'Copied' }).waitFor()
  expect(await page.evaluate('navigator.clipboard.readText()')).toBe(`${SERVICE}/g/K7Q2MX`)
  await page.clock.runFor(1500)
  await card.getByRole('button', { name: 'Copy link' }).waitFor()

  await push('relay:state', { ...shared, status: 'reconnecting' })
  await card.getByText('The line dropped — trying again…').waitFor()
  const why = 'Sign in first — sharing a game needs an account.'
  await push('relay:state', { ...unshared, status: 'failed', detail: why })
  expect(await card.getByRole('alert').innerText()).toBe(why)
  await push('relay:state', { ...unshared, status: 'failed' })
  expect(await card.getByRole('alert').innerText()).toBe('Sharing didn’t start.')
  expect(asked.filter((each) => each.startsWith('relay:st'))).toEqual([
    'relay:state',
    'relay:start',
  ])
})

test('an update that this app can take installs itself, unless it once failed to start', async () => {
  let finish = (_result: UpdateResult) => {}
  const answers: Partial<Answers> = {
    'update:check': () => offer,
    'update:install': () =>
      new Promise((resolve) => {
        finish = resolve
      }),
  }
  const { page, push, asked } = await launcher.open({ answers })
  const bar = page.locator('#update')
  await bar.getByText('Updating to Quorvell 1.7.0').waitFor()
  await push('update-progress', 62)
  expect(await shown(bar)).toEqual(['Updating to Quorvell 1.7.0', 'Downloading… 62%'])
  // Asked for again meanwhile, it goes on.
  await page.getByRole('button', { name: 'Check for updates' }).click()
  await expect.poll(() => asked.filter((each) => each === 'update:check').length).toBe(2)
  finish({ ok: true, applied: true, version: '1.7.0' })
  await bar.getByText('Quorvell 1.7.0 is ready').waitFor()
  await bar.getByRole('button', { name: 'Restart now' }).click()
  await expect.poll(() => asked).toContain('update:restart')
  expect(asked.filter((each) => each.startsWith('update:install')).length).toBe(1)

  const failed: Partial<Answers> = {
    'update:check': () => ({ ...offer, failedBefore: true }),
    'update:install': () => {
      throw new Error('The app fell over.')
    },
  }
  const again = await launcher.open({ answers: failed })
  const strip = again.page.locator('#update')
  await expect
    .poll(() => shown(strip))
    .toEqual([
      'Quorvell 1.7.0 is available',
      'You have 1.6.2. About 946 KB, applied here — no reinstall. Last time it wouldn’t start, so the installed version is back.',
      'Update (946 KB)',
      'Later',
    ])
  expect(again.asked.join()).not.toContain('update:install')
  await strip.getByRole('button', { name: 'Later' }).click()
  await again.page.keyboard.press('Enter')
  await strip.getByRole('button', { name: 'Update' }).click()
  await strip.getByText('The update didn’t install').waitFor()
  await strip.getByRole('button', { name: 'Download it yourself' }).click()
  await expect.poll(() => again.asked).toContain(`shell:openExternal "${SERVICE}/download"`)
})

test.each([
  [
    { kind: 'installer', bytes: 0 },
    'Quorvell-0.0.0.8.tar.gz',
    'start “quorvell” in the new one',
    'You have 1.6.2. Players on a different version can’t join each other.',
  ],
  [
    { kind: 'installer', needsShell: '2.0.0', bytes: 82_837_504 },
    'Quorvell-0.0.0.8.deb',
    'Double-click it',
    'You have 1.6.2. This one needs a new installer (79 MB) because the app itself has changed.',
  ],
] as const)('an installer is only offered: %o', async (changes, name, next, detail) => {
  const answers: Partial<Answers> = {
    'update:check': () => ({ ...offer, ...changes }),
    'update:install': () => ({ ok: true, shown: true, file: `/tmp/${name}` }),
  }
  const { page } = await launcher.open({ answers })
  const bar = page.locator('#update')
  await bar.getByText(detail, { exact: true }).waitFor()
  await bar.getByRole('button', { name: 'Download the installer' }).click()
  await bar.getByText('The new version is downloaded').waitFor()
  await bar.getByText(next).waitFor()
})

test('a check without an answer never says that all is well', async () => {
  let check: Answers['update:check'] = calmApp['update:check']
  const { page } = await launcher.open({ answers: { 'update:check': () => check() } })
  const said = page.locator('#checked')
  await page.getByRole('button', { name: 'Check for updates' }).click()
  await expect.poll(() => said.innerText()).toBe('You’re up to date.')
  await page.clock.runFor(6000)
  expect(await said.innerText()).toBe('')
  for (const answer of [
    () => ({ ...offer, checked: false, available: false }),
    () => Promise.reject(new Error('The app fell over.')),
  ]) {
    check = answer
    await page.getByRole('button', { name: 'Check for updates' }).click()
    await expect.poll(() => said.innerText()).toMatch(/^Couldn’t reach the service/)
    await page.clock.runFor(6000)
  }
})
