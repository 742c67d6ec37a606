// The desktop app in its people's hands, from the first start to the last goodbye.
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { series } from '../desktop/games/open-table.ts'
import { VERSION } from '../ground/files/program-version.ts'
import { findXvfb } from '../tools/chromium.mjs'
import { type App, type Installed, installApp, makePerson, type Person } from './desktop-app.ts'
import { removeData } from './game-server.ts'
import { browser } from './own-browser.ts'
import { type Service, startService } from './relayed.ts'
import { type Screen, startScreen } from './screen.ts'

/** Without a screen every window is small, and tells nothing of its size. */
const walk = test.runIf(findXvfb())

/** Versions that can play with the service's, which is this one. */
const version = (patch: number) => `${series(VERSION)}.${patch}`
/**
 * The patch numbers rise within one series. FIRST is what gets installed, and the other two are
 * published later as updates to it.
 */
const [FIRST, NEXT, BROKEN] = [version(1001), version(1002), version(1003)]

let installed: Installed
let screen: Screen
let service: Service
/** What the service offers to download. */
let downloads: string
/**
 * Everybody a test makes is entered here, so that they are removed even when the test fails
 * halfway.
 */
const people: Person[] = []

beforeAll(async () => {
  // The folder must exist before the service starts, because the service is told of it by its
  // environment. It begins empty, so there is no update until a test publishes one.
  downloads = mkdtempSync(join(tmpdir(), 'downloads-'))
  installed = await installApp(FIRST)
  screen = await startScreen()
  service = await startService(undefined, { env: { QUORVELL_DIST: downloads } })
})
afterAll(async () => {
  // If the setup failed on the way, some of these were never set. The question marks let the rest
  // be cleaned up all the same.
  await service?.stop()
  screen?.close()
  installed?.remove()
  removeData(service)
  rmSync(downloads, { recursive: true })
})
afterEach(async () => {
  // splice(0) hands over the whole list and empties it in one step, so nobody is removed a second
  // time after the next test.
  for (const person of people.splice(0)) await person.remove()
})

async function somebody(): Promise<Person> {
  const person = await makePerson(installed, {
    QUORVELL_SERVICE: service.url,
    DISPLAY: screen.name,
  })
  people.push(person)
  return person
}

/** Whoever presses something has no time to be greeted. */
async function press(page: Page, name: string | RegExp): Promise<void> {
  const button = page.getByRole('button', { name })
  // Pressing a key on the button waits for it and gives it the focus, and Shift alone doesn't set
  // it off. The click that follows is the one that counts.
  await button.press('Shift')
  await button.click()
}

/** Ada's game window, at a new game. */
async function hostSalt({ launcher, window }: App): Promise<Page> {
  await press(launcher, 'Host Game')
  // The window is found by its address: ?host belongs to a new game. Later tests look for ?game=
  // when a stored game is opened, and for /game/salt when one that is running is shown again.
  const game = await window(/\?host/)
  await game.getByLabel('Your name').fill('Ada')
  await game.getByLabel('Game name').fill('Salt')
  await press(game, 'Start the game')
  await game.getByRole('heading', { name: 'Salt' }).waitFor()
  return game
}

/** Lets the app in from the system's browser, in which she is signed in already. */
async function signIn(ada: Person, { launcher }: App): Promise<void> {
  await press(launcher, 'Sign in')
  // The app hands the address to the system's opener, which takes a moment. Exactly one is
  // expected, and it is visited below.
  await expect.poll(ada.outside).toHaveLength(1)
  // Any page of the service would do. It is opened first to have a browser context, into which the
  // cookie goes before the app's address is visited; otherwise that page would meet somebody who
  // isn't signed in.
  const page = await browser.open(`${service.url}/icon.svg`)
  const [name = '', value = ''] = service.cookie.split('=')
  await page.context().addCookies([{ name, value, url: service.url }])
  await page.goto(ada.outside()[0] ?? '')
  await press(page, 'Let the app sign in')
  // The consent is given in the browser, so the launcher must hear of it by itself. Its new button
  // shows that it has.
  await launcher.getByRole('button', { name: 'Sign out' }).waitFor()
}

/** At a page that doesn't know them yet. */
async function joinSalt(game: Page, name: string): Promise<void> {
  await game.getByLabel('Your name').fill(name)
  // The pattern is tied to the start of the name, so it matches the entry for Salt and not the
  // button 'Join Salt', which is pressed next.
  await press(game, /^Salt/)
  await press(game, 'Join Salt')
  await game.getByRole('heading', { name: 'Salt' }).waitFor()
}

walk('Ada hosts a game, quits, and finds it again, also on a new computer', async () => {
  const ada = await somebody()
  const first = await ada.start()
  await first.launcher.getByText('Tabletop roleplaying, hosted by you.').waitFor()
  // The browser warns people above the page, and takes the room from it.
  expect(await first.launcher.evaluate('outerHeight - innerHeight')).toBe(0)
  const closed = await hostSalt(first)
  await first.launcher.getByText('Hosting', { exact: true }).waitFor()
  expect(await first.launcher.getByRole('button', { name: 'Host Game' }).isDisabled()).toBe(true)
  // Closing the window doesn't end the game. While it was open the button was disabled; now the
  // same button leads back to the running game instead of making a new one.
  await closed.close()
  await press(first.launcher, 'Host Game')
  const back = await first.window(/\/game\/salt/)
  await back.getByRole('heading', { name: 'Salt' }).waitFor()
  // The exit code 0 says that the app ended properly. By then one automatic backup has been
  // written.
  expect(await first.quit()).toBe(0)
  expect(readdirSync(join(ada.data, 'backups', 'autosave'))).toHaveLength(1)

  const { launcher, window, quit } = await ada.start()
  await press(launcher, /^Salt/)
  await press(launcher, 'Host this game')
  const game = await window(/\?game=/)
  await game.getByRole('heading', { name: 'Salt' }).waitFor()
  // She isn't asked for her name this time: her own data still says who she is, and she leads the
  // game at once.
  await game.getByRole('button', { name: /^GM/ }).first().waitFor()
  expect(await quit()).toBe(0)

  // As on a new computer, to which she has copied her games.
  for (const name of readdirSync(ada.data)) {
    // Everything but the games goes, including that by which she was recognised. That is why she
    // has to give her name again below, and she must still come back as the GM.
    if (name !== 'tables') rmSync(join(ada.data, name), { recursive: true })
  }
  const moved = await ada.start()
  await press(moved.launcher, /^Salt/)
  await press(moved.launcher, 'Host this game')
  const again = await moved.window(/\?game=/)
  await again.getByLabel('Your name').fill('Ada')
  await press(again, 'Join Salt')
  await again.getByRole('button', { name: /^GM/ }).first().waitFor()
  expect(await moved.quit()).toBe(0)
})

walk('friends join by a code from anywhere, and by an address in the same network', async () => {
  const [ada, bo] = [await somebody(), await somebody()]
  const hers = await ada.start()
  await signIn(ada, hers)
  const game = await hostSalt(hers)
  await press(hers.launcher, 'Share')
  const code = hers.launcher.locator('#code')
  // Polled, because the code isn't there at once. It has six characters of A to Z and 2 to 9, so
  // neither 0 nor 1 can occur.
  await expect.poll(() => code.textContent()).toMatch(/^[A-Z2-9]{6}$/)

  // Cy comes with a plain browser and has no app, by the link that contains the code.
  const cy = await browser.open(`${service.url}/g/${await code.textContent()}`)
  await joinSalt(cy, 'Cy')
  await hers.launcher.getByText('1 joined this way').waitFor()

  const his = await bo.start()
  // By then the page has heard where the service is.
  await his.launcher.getByRole('button', { name: 'Sign in' }).waitFor()
  const type = async (what: string) => {
    await his.launcher.getByLabel('Their code').fill(what)
    await his.launcher.keyboard.press('Enter')
  }
  // Typed as carelessly as people do: K7Q2MX would be entered as ' k7q2mx ', with blanks around it
  // and in small letters, and must still be understood.
  await type(` ${(await code.textContent())?.toLowerCase()} `)
  const theirs = await his.window(/\/g\//)
  await joinSalt(theirs, 'Bo')
  await hers.launcher.getByText('2 joined this way').waitFor()
  // The same field also takes an address, here that of the server on Ada's computer. To this page
  // the address is a new one that doesn't know Bo, so a third person can join from his app.
  await type(`127.0.0.1:${ada.port}`)
  await joinSalt(await his.window(new RegExp(`http://127.0.0.1:${ada.port}`)), 'Di')
  // All three must show up at the same table, whichever way they came: through the service by
  // browser, through the service by app, or directly.
  for (const name of ['Cy', 'Bo', 'Di']) await game.getByText(`${name} joined the table.`).waitFor()
  await Promise.all([hers.quit(), his.quit()])
})

walk(
  'a second start brings the first copy forward; a server that dies is said and replaced',
  async () => {
    const ada = await somebody()
    const app = await ada.start()
    const game = await hostSalt(app)
    // The second copy must end with 0 and print nothing, since the first one takes over.
    expect(await ada.startAgain()).toEqual({ code: 0, printed: '' })
    // The game made before is still the only one, so the second start has neither made nor lost a
    // table.
    await expect.poll(() => readdirSync(join(ada.data, 'tables'))).toHaveLength(1)

    // Only the server is killed. The launcher has to survive it, name the signal and be able to
    // host the same game again.
    ada.killServer()
    await app.launcher.getByText('Server stopped unexpectedly (SIGKILL).').waitFor()
    await press(app.launcher, /^Salt/)
    await press(app.launcher, 'Host this game')
    await app.launcher.getByText('Hosting', { exact: true }).waitFor()
    // This is the page that was open before the server died. It must find its way to the new
    // server without being opened again.
    await game.getByRole('heading', { name: 'Salt' }).waitFor()
    expect(await app.quit()).toBe(0)
  },
)

walk('an update comes by itself and starts when asked; one that fails is taken back', async () => {
  const publish = (version: string, bytes: Buffer) => {
    // The folder is emptied first, so that one version at a time is on offer.
    rmSync(join(downloads, 'payloads'), { recursive: true, force: true })
    mkdirSync(join(downloads, 'payloads'))
    writeFileSync(join(downloads, 'payloads', `quorvell-${version}.payload`), bytes)
  }
  const runs = ({ launcher }: App, version: string) =>
    launcher.getByText(`Quorvell ${version}`, { exact: true }).waitFor()
  const restart = ({ launcher }: App) => press(launcher, 'Restart now')

  const ada = await somebody()
  // Published before the first start, because nobody presses 'Check for updates' in this half: the
  // app must find it unasked.
  publish(NEXT, await installed.pack(NEXT))
  const first = await ada.start()
  await runs(first, FIRST)
  await first.launcher.getByText(`Quorvell ${NEXT} is ready`).waitFor()
  // The restart is passed as a function, so that reopened can run it itself and then give back the
  // app that came up in its place.
  const second = await first.reopened(() => restart(first))
  await runs(second, NEXT)
  expect(await ada.startAgain()).toEqual({ code: 0, printed: '' })
  const record = JSON.parse(readFileSync(join(ada.data, 'versions.json'), 'utf8'))
  // Nothing is on trial any more and nothing is marked as bad, so NEXT has been accepted after its
  // start.
  expect(record).toEqual({ current: NEXT, trying: null, bad: [] })
  await hostSalt(second)

  // This version throws as soon as its main file runs, so it never gets as far as a window.
  publish(BROKEN, installed.packFiles(BROKEN, { 'desktop/main.js': 'throw new Error("No luck.")' }))
  await press(second.launcher, 'Check for updates')
  await second.launcher.getByText(`Quorvell ${BROKEN} is ready`).waitFor()
  const third = await second.reopened(() => restart(second))
  // After the failed start it is FIRST that runs, the version that was installed, and not NEXT.
  // The folder of NEXT is gone at the end as well.
  await runs(third, FIRST)
  // It is offered, and never again installed unasked.
  await third.launcher.getByText(`Quorvell ${BROKEN} is available`).waitFor()
  // The game was made under NEXT and must still be listed after the step back.
  await third.launcher.getByRole('button', { name: /^Salt/ }).waitFor()
  expect(await third.quit()).toBe(0)
  expect(existsSync(join(ada.data, 'versions', NEXT))).toBe(false)
})

test('whoever presses the icon hears why no window opens', async () => {
  // Made directly and not by somebody(), to name a browser that doesn't exist. No screen is
  // needed, as no window will open, so this test also runs without Xvfb.
  const ada = await makePerson(installed, { CHROMIUM: '/nowhere/chromium' })
  people.push(ada)
  // Used for a first start here, because it gives the exit code of a copy that ends by itself.
  expect((await ada.startAgain()).code).toBe(1)
  expect(ada.outside().join()).toContain('apt install chromium')
})

walk('the game window has the size that was chosen', async () => {
  const ada = await somebody()
  const { launcher, window, quit } = await ada.start()
  await launcher.getByLabel('How big it opens').selectOption('1366 × 768')
  await launcher.getByText('Saved.').waitFor()
  await press(launcher, 'Host Game')
  const game = await window(/\?host/)
  // The size chosen is that of the page inside the window, so the inner measures are compared.
  await expect.poll(() => game.evaluate('[innerWidth, innerHeight]')).toEqual([1366, 768])
  await quit()
})

walk('whoever leaves keeps their games, unless they say otherwise', async () => {
  const ada = await somebody()
  // Opens the question and hands it back before anything is decided, so a test can tick the box
  // first. end() then confirms, waits for the closing words and checks that the app quits with 0.
  const leave = async ({ launcher, quit }: App) => {
    await press(launcher, 'Uninstall')
    const sheet = launcher.getByRole('dialog')
    await sheet.getByRole('button', { name: 'Keep Quorvell' }).waitFor()
    return {
      sheet,
      async end() {
        await sheet.getByRole('button', { name: 'Uninstall' }).click()
        await sheet.getByText('To remove the app itself:').waitFor()
        expect(await quit()).toBe(0)
      },
    }
  }
  const first = await ada.start()
  await hostSalt(first)
  // Others with an account on this computer can’t read there by which code she leads it.
  expect(statSync(ada.data).mode & 0o077).toBe(0)
  const keeping = await leave(first)
  await keeping.end()
  // Sorted, because the order in which a folder is read isn't promised. Just these three stay, so
  // what the app knew of her is gone and she is asked for her name below.
  expect(readdirSync(ada.data).sort()).toEqual(['backups', 'systems', 'tables'])

  // And she leads them as before.
  const second = await ada.start()
  await press(second.launcher, /^Salt/)
  await press(second.launcher, 'Host this game')
  const game = await second.window(/\?game=/)
  await game.getByLabel('Your name').fill('Ada')
  await press(game, 'Join Salt')
  // Though her name had to be given anew, she is the GM again: what makes her so is kept with the
  // games.
  await game.getByRole('button', { name: /^GM/ }).first().waitFor()
  const forgetting = await leave(second)
  await forgetting.sheet.getByLabel('Also delete my games').check()
  await forgetting.end()
  // The folder itself stays, but nothing is left in it.
  expect(readdirSync(ada.data)).toEqual([])
})
