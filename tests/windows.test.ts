// Quorvell on a Windows computer, from the setup program to the last goodbye.
import { existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { findXvfb } from '../tools/chromium.mjs'
import { withProgram } from '../tools/installers/all.ts'
import { makeSetup } from '../tools/installers/windows.ts'
import { canRunSetup } from '../tools/windows-tools.mjs'
import { forgetLine, lookInto } from './app-windows.ts'
import { joinSalt } from './browser.ts'
import { browser } from './own-browser.ts'
import { type Screen, startScreen } from './screen.ts'
import { unusedPort } from './unused-port.ts'
import { startWindows, type WindowsComputer } from './windows-computer.ts'

/**
 * The result is a path or something falsy, not a plain boolean. Where it is falsy, beforeAll
 * returns early and both tests are skipped, so a machine without these tools starts nothing.
 */
const canRun = canRunSetup() && findXvfb()

/**
 * These stay unset where the tests can't run or a step of beforeAll fails, which is why afterAll
 * checks each before it cleans up.
 */
let downloads: string
let screen: Screen
let computer: WindowsComputer

beforeAll(async () => {
  if (!canRun) return
  // The newest that Wine can run.
  vi.stubEnv('QUORVELL_NODE', '22')
  downloads = mkdtempSync(join(tmpdir(), 'downloads-'))
  screen = await startScreen()
  const port = String(await unusedPort())
  // The screen has to be up first, since the computer is started with its name.
  computer = await startWindows(screen.name, { QUORVELL_PORT: port })
  // nodeFor reads QUORVELL_NODE when it is called, so the stub above has to come before this. The
  // number has to match the file name in setup().
  await withProgram('0.0.0.7', (program) => makeSetup(downloads, program, { quick: true }))
})

afterAll(async () => {
  // The computer goes before the screen that it was started with.
  await computer?.remove()
  screen?.close()
  if (downloads) rmSync(downloads, { recursive: true })
  vi.unstubAllEnvs()
})

/**
 * A function, because downloads has no value until beforeAll has run.
 */
const setup = () => join(downloads, 'Quorvell-Setup-0.0.0.7.exe')
const programIn = (home: string) => join(home, 'AppData', 'Local', 'Programs', 'Quorvell')

test.runIf(canRun)(
  'somebody installs the app, hosts a game, installs a newer one over it, and loses no word',
  async () => {
    const program = programIn(computer.home)
    const data = join(computer.home, 'AppData', 'Roaming', 'Quorvell')
    const menu = join(data, '..', 'Microsoft', 'Windows', 'Start Menu', 'Programs', 'Quorvell.lnk')
    // Starts the app by its entry in the start menu, so the shortcut is tested as well. Wine's
    // `/unix` lets `start` take a path of the host.
    const open = async () => {
      forgetLine(computer.profile)
      await computer.run('start', '/unix', menu)
      return lookInto(computer.profile)
    }

    // `/S` runs an NSIS setup without windows, so the exit code is all that tells how it went: 0
    // for done, 2 for broken off.
    expect(await computer.run(setup(), '/S')).toBe(0)
    const first = await open()
    await first.launcher.keyboard.press('Shift')
    await first.launcher.getByRole('button', { name: 'Host Game' }).click()
    const game = await first.window(/\?host/)
    await game.keyboard.press('Shift')
    await game.getByLabel('Your name').fill('Ada')
    await game.getByLabel('Game name').fill('Salt')
    await game.getByRole('button', { name: 'Start the game' }).click()
    await game.getByRole('heading', { name: 'Salt' }).waitFor()
    const bo = await joinSalt(browser, game, 'Bo')

    // While a virus scanner holds the game's file and the app runs.
    const tables = join(data, 'tables')
    const isSaved = (name: string) => name.endsWith('.json')
    // Saving may lag behind the page, so this waits until exactly one game lies there. The search
    // in the next line then finds it.
    await expect.poll(() => readdirSync(tables).filter(isSaved)).toHaveLength(1)
    const held = join(tables, readdirSync(tables).find(isSaved) ?? '')
    // `<` keeps the file open as the input of ping for as long as ping runs: six pings, a second
    // apart, take about five seconds. It isn't awaited here, so that the message and the setup
    // program fall into that time.
    const letGo = computer.run('cmd', '/c', `ping -n 6 127.0.0.1 < ${computer.pathOf(held)}`)
    await bo.getByPlaceholder('Message the table').fill('The lantern is lit.')
    await bo.keyboard.press('Enter')
    await game.getByText('The lantern is lit.').waitFor()
    // The first app is still open here: installing over a running one has to succeed too.
    expect(await computer.run(setup(), '/S')).toBe(0)
    await first.leave()
    await letGo
    expect(existsSync(join(data, 'backups', 'autosave'))).toBe(true)

    const { launcher, window, leave } = await open()
    await launcher.keyboard.press('Shift')
    await launcher.getByRole('button', { name: /^Salt/ }).click()
    await launcher.getByRole('button', { name: 'Host this game' }).click()
    const again = await window(/\?game=/)
    await again.getByText('Chat history').click()
    // This was written while the file was held and before the newer install, so finding it here
    // shows that it reached the disk.
    await again.getByText('The lantern is lit.').waitFor()

    await launcher.getByRole('button', { name: 'Uninstall' }).click()
    // The launcher's button only opens a dialog. The search is narrowed to that dialog because its
    // button has the same name.
    await launcher.getByRole('dialog').getByRole('button', { name: 'Uninstall' }).click()
    // The folder may outlast the click by a while, so this looks again for up to 30 seconds.
    await expect.poll(() => existsSync(program), { timeout: 30_000 }).toBe(false)
    await leave()
    expect(existsSync(menu)).toBe(false)
    // The program and its shortcut are gone, but what people made stays. The names are sorted
    // because readdirSync promises no order.
    expect(readdirSync(data).sort()).toEqual(['backups', 'systems', 'tables'])
  },
)

test.runIf(canRun)(
  'whatever gets in the way of the setup program, nobody is left with half an app',
  async () => {
    const program = programIn(computer.home)
    // Compares names and not contents: a file that is there but damaged would go unnoticed.
    const files = () => readdirSync(program, { recursive: true }).sort()

    expect(await computer.run(setup(), '/S')).toBe(0)
    // The measure for each later comparison in this test.
    const whole = files()
    expect(whole).toContain('web/dist/index.html')

    // Copying breaks off, here at a folder that has a file's name.
    const script = join(program, 'desktop', 'main.js')
    rmSync(script)
    // The folder isn't empty, so it can't be taken away as easily as an empty one.
    mkdirSync(join(script, 'in the way'), { recursive: true })
    expect(await computer.run(setup(), '/S')).toBe(2)
    rmSync(script, { recursive: true })
    // The broken-off run has left a gap, so the next run has something to mend.
    expect(files()).not.toEqual(whole)
    expect(await computer.run(setup(), '/S')).toBe(0)
    expect(files()).toEqual(whole)

    // A folder that can't be written: a file has its name.
    const theirs = join(computer.home, 'theirs')
    mkdirSync(theirs)
    writeFileSync(join(theirs, 'Quorvell'), '')
    // NSIS takes `/D=` only as the last argument. files() still looks into the usual folder, which
    // this failed attempt mustn't touch.
    expect(await computer.run(setup(), '/S', `/D=${computer.pathOf(theirs)}`)).toBe(2)
    expect(files()).toEqual(whole)

    // Another program holds a file for longer than the setup program waits, but not longer than it waits twice.
    const letGo = computer.run('cmd', '/c', `ping -n 28 127.0.0.1 < ${computer.pathOf(script)}`)
    // Gives cmd a second to open the file, since nothing tells when it has.
    await new Promise((later) => setTimeout(later, 1000))
    expect(await computer.run(setup(), '/S')).toBe(2)
    // Giving up over a held file must leave the installed app as it was, unlike the break in the
    // middle of copying above.
    expect(files()).toEqual(whole)
    expect(await computer.run(setup(), '/S')).toBe(0)
    await letGo
    expect(files()).toEqual(whole)
  },
  120_000,
)
