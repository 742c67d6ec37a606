// The app's windows as Chromium draws them, with strangers' pages in them.
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { createServer, type Server } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { type ChromiumShell, makeChromiumShell } from '../desktop/shell/chromium.ts'
import { lockDown, safePreferences } from '../desktop/shell/lockdown.ts'
import type { Detail, Page } from '../desktop/shell/shell.ts'
import type { BrowserWindow } from '../desktop/shell/window.ts'
import { findChromium, findXvfb } from '../tools/chromium.mjs'
import { type Screen, startScreen } from './screen.ts'
import { unusedPort } from './unused-port.ts'

/**
 * The page expects a global named app, which the bridge script of the first test provides. What it
 * hears is kept in heard, in order, for the test to read back.
 */
const LAUNCHER = `<!doctype html><title>Launcher</title>
<script>const heard = []; app.hear('server-state', (state) => heard.push(state))</script>`

test.each([
  { browser: 'none', program: '/nowhere/chromium', says: 'apt install chromium' },
  // It ends at once where its owner forbids an app to draw with it.
  { browser: 'one that may not', program: '/bin/true', says: 'allow “remote debugging”' },
])('with $browser the app says what to do: $says', async ({ program, says }) => {
  // Both variables have to be set before the shell is made and asked to be ready. The first
  // program doesn't exist, the second exits at once without a word, and each must lead to its own
  // advice.
  vi.stubEnv('CHROMIUM', program)
  vi.stubEnv('XDG_CONFIG_HOME', mkdtempSync(join(tmpdir(), 'quorvell-none-')))
  const shell = makeChromiumShell({ name: 'Quorvell', version: '1.0.0', packaged: false })
  await expect(shell.ready()).rejects.toThrow(says)
  rmSync(shell.appDataFolder, { recursive: true })
  vi.unstubAllEnvs()
})

describe.each([
  { where: 'without a screen', real: false },
  { where: 'on a screen', real: true },
])('$where', ({ real }) => {
  // Returning here leaves the hooks below unregistered, so without Xvfb nothing is started for
  // this half and a single skipped test stands in its place.
  if (real && !findXvfb()) return test.skip('there is no Xvfb')

  let folder: string
  let screen: Screen | null = null
  let server: Server
  let shell: ChromiumShell
  let port: number
  // Every page the shell reports is added, the shell's own question boxes included, and none is
  // taken out. The test on unsaved changes finds a new box by the growth of this list.
  const pages: Page[] = []
  // Gives back the full path, so a call can stand where a path is needed. A folder within the name
  // must exist already.
  const file = (name: string, text: string) => {
    writeFileSync(join(folder, name), text)
    return join(folder, name)
  }
  /** What was handed to the system's programs. */
  const outside = () => {
    // The log is written by the xdg-open made below, one line for each call. It lasts for all
    // tests of this half, so a later test also sees the addresses of earlier ones.
    const log = join(folder, 'outside.log')
    return existsSync(log) ? readFileSync(log, 'utf8').trim().split('\n') : []
  }
  // Both names lead to the same server, but to a browser they are different hosts. Thus one server
  // plays the app's own host as well as a stranger's.
  const here = (path: string) => `http://localhost:${port}${path}`
  const there = (path: string) => `http://127.0.0.1:${port}${path}`

  beforeAll(async () => {
    folder = mkdtempSync(join(tmpdir(), 'quorvell-windows-'))
    port = await unusedPort()
    server = createServer((request, response) => {
      // Never answered, so a load of it stays on the way until another replaces it. The open
      // connection is also why the server's connections are closed by force at the end.
      if (request.url === '/slow') return
      // Begins at the own host and leads to the other one, for a page that tries to leave by a
      // redirect.
      if (request.url === '/astray')
        return response.writeHead(302, { location: there('/trap') }).end()
      response.setHeader('content-type', 'text/html').end(`<title>${request.url}</title>`)
    }).listen(port)
    mkdirSync(join(folder, 'bin'))
    // Stands in for the system's opener and writes down what it is given. It needs the executable
    // bit, which a newly written file lacks, and is found first because its folder leads the PATH
    // below.
    chmodSync(file('bin/xdg-open', `#!/bin/sh\necho "$@" >> '${folder}/outside.log'\n`), 0o755)
    // Somebody who has had the app for long.
    mkdirSync(join(folder, 'Quorvell', 'Local Storage', 'Default'), { recursive: true })
    // The profile exists before the first start, so the shell has to cope with preferences that it
    // didn't just create.
    file('Quorvell/Local Storage/Default/Preferences', '{"profile":{"name":"Ada"}}')
    if (real) screen = await startScreen()
    // A value of undefined removes the variable. Without a screen that holds for DISPLAY too, so
    // the browser can't find the desktop of whoever runs the tests.
    vi.stubEnv('CHROMIUM', findChromium() ?? undefined)
    vi.stubEnv('DISPLAY', screen?.name)
    vi.stubEnv('WAYLAND_DISPLAY', undefined)
    vi.stubEnv('XDG_CONFIG_HOME', folder)
    vi.stubEnv('PATH', `${folder}/bin:${process.env.PATH}`)
    shell = makeChromiumShell({ name: 'Quorvell', version: '1.0.0', packaged: false })
    // Listening starts before any window is opened, so that no page is missing from the list.
    shell.onPage((page) => pages.push(page))
    lockDown(shell, here('/cloud'))
    await shell.ready()
  })

  afterAll(async () => {
    const exit = vi.spyOn(process, 'exit').mockReturnValue(undefined as never)
    shell.exit(0)
    await vi.waitFor(() => expect(exit).toHaveBeenCalledWith(0), 10_000)
    exit.mockRestore()
    screen?.close()
    server.close()
    // close() alone waits for requests that are under way, and the one for /slow never finishes.
    server.closeAllConnections()
    vi.unstubAllEnvs()
    rmSync(folder, { recursive: true, force: true, maxRetries: 10 })
  })

  const until = <Value>(value: () => Value) => expect.poll(value)
  // Has to be called before the load can finish, since an event that has already passed isn't
  // repeated. Callers therefore take the promise first and await it after they have started the
  // load.
  const loads = (page: Page) => new Promise((resolve) => page.on('loaded', resolve))
  async function open(address: string, bridge?: string): Promise<BrowserWindow> {
    const preferences = safePreferences(bridge ? { bridge } : {})
    const window = shell.open({ width: 1280, height: 860, preferences })
    const loaded = loads(window.page)
    window.load(address)
    await loaded
    return window
  }
  /** As if somebody had pressed something in that page. */
  async function press({ page }: BrowserWindow, script: string): Promise<void> {
    // The user gesture counts as a real press, which browsers demand before they open windows or
    // pickers. The script's outcome isn't looked at: an error in it doesn't fail the test here,
    // and a promise isn't waited for.
    const { session } = await page.there
    await session.send('Runtime.evaluate', { expression: script, userGesture: true })
  }
  async function close(window: BrowserWindow): Promise<void> {
    const { session } = await window.page.there
    await session.send('Page.close')
    // The reply to the command doesn't yet mean that the window is gone, so its state is polled.
    await until(window.isDestroyed).toBe(true)
  }

  test('the launcher and the app talk, and nobody hears an answer meant for an earlier page', async () => {
    // Holds the resolve functions of calls that are still open, so the test itself decides when
    // and in which order they are answered.
    const late: ((answer: string) => void)[] = []
    shell.answer('add', (_, a, b) => Number(a) + Number(b))
    shell.answer('fail', async () => {
      throw new Error('No luck.')
    })
    shell.answer('late', () => new Promise((resolve) => late.push(resolve)))
    // The text ends within a line comment and without a line break. Anything the shell put behind
    // it on the same line would be swallowed by the comment.
    const bridge = file('bridge.js', 'globalThis.app = shell // and no line after this')
    const launcher = await open(`file://${file('launcher.html', LAUNCHER)}`, bridge)
    const { page } = launcher
    // A refused call becomes its message, so answers and failures can both be compared as plain
    // values.
    const says = (script: string) => page.run(`${script}.catch((fault) => fault.message)`)

    // The first call is left open while its page is reloaded, then the new page makes the same
    // call. If answers were matched carelessly, 'old' would land in the heard of the new page.
    await press(launcher, `app.call('late')`)
    await until(() => late.length).toBe(1)
    const again = loads(page)
    await press(launcher, 'location.reload()')
    await again
    await press(launcher, `app.call('late').then((answer) => heard.push(answer))`)
    await until(() => late.length).toBe(2)
    // The old answer is given first, when its page is long gone. That heard later begins with
    // 'new' shows that it reached nobody.
    late[0]?.('old')
    late[1]?.('new')
    expect(await says(`app.call('add', 2, 3)`)).toBe(5)
    expect(await says(`app.call('fail')`)).toBe('No luck.')
    // Nothing was registered under this name. The call must still come back, with a message that
    // names it, instead of staying open for ever.
    expect(await says(`app.call('nothing')`)).toContain('nothing')
    page.send('server-state', { running: true })
    expect(await page.run('heard')).toEqual(['new', { running: true }])
    await close(launcher)
  })

  test('a bridge that breaks says so', async () => {
    const broken = vi.fn<(detail: Detail) => void>()
    // One script can't be parsed and the other throws when run. Both must be reported with the
    // path of the bridge, while the page itself still loads.
    for (const script of ['this is no script', 'throw new Error("not today")']) {
      const bridge = file('broken.js', script)
      const preferences = safePreferences({ bridge })
      const window = shell.open({ width: 400, height: 300, preferences })
      window.page.on('bridge-failed', broken)
      window.load(here('/'))
      // Listening after load() is in time here, because nothing is awaited between the two and no
      // event can arrive in between.
      await loads(window.page)
      await close(window)
      expect(broken).toHaveBeenLastCalledWith(expect.objectContaining({ url: bridge }))
    }
  })

  test('a stranger’s page finds no bridge, stays with its host and starts no program', async () => {
    const game = await open(here('/g/K7Q2MX'))
    // typeof doesn't throw for a name that was never declared, so three absent names give
    // 'undefined' three times in a row.
    expect(await game.page.run('typeof app + typeof quorvellLine + typeof pressed')).toBe(
      'undefined'.repeat(3),
    )
    const strangers = [
      there('/'),
      here('/astray'),
      'file:///etc/passwd',
      'mailto:a@b.test',
      'steam://a',
    ]
    // Each address is tried twice, as the page's own destination and as a frame within it.
    for (const address of strangers) {
      await press(game, `location = ${JSON.stringify(address)}`)
      await press(
        game,
        `document.body.append(Object.assign(document.createElement('iframe'), { src: ${JSON.stringify(address)} }))`,
      )
    }
    // Of ten attempts two reach the system: the other host itself, and the target of the redirect
    // rather than /astray. The file, mail and steam addresses are missing, and so is anything a
    // frame asked for.
    await until(outside).toEqual([there('/'), there('/trap')])
    expect(game.page.url()).toBe(here('/g/K7Q2MX'))
    const moved = loads(game.page)
    // The counterpart: an address on the same host is followed within the window and isn't handed
    // out.
    await press(game, `location = '/'`)
    await moved
    expect(game.page.url()).toBe(here('/'))
    await close(game)
  })

  test('of all that a page opens only the cloud’s window stays, and the two can talk', async () => {
    const game = await open(here('/'))
    await press(game, `open('/other', '', 'width=300')`)
    await press(game, `open('/beside', '_blank', 'noopener')`)
    // The log still holds lines of the test before, and the two openings may arrive in either
    // order, so it is only asked whether both are there.
    await until(outside).toEqual(expect.arrayContaining([here('/other'), here('/beside')]))
    expect(shell.windows()).toHaveLength(1)
    // This is the address that lockDown was given as the cloud's. The name cloud becomes a global
    // of the page, by which the page closes the window further down.
    await press(game, `cloud = open('/cloud', 'cloud', 'width=560,height=700')`)
    await until(() => shell.windows()).toHaveLength(2)
    const [, cloud] = shell.windows()
    await until(() => cloud?.page.url()).toBe(here('/cloud'))
    // The listener must stand before the other window posts. The trailing 0 becomes the script's
    // result, because run waits for a promise and this one can't resolve until the message has
    // come.
    await game.page.run(
      `heard = new Promise((resolve) => { onmessage = ({ data }) => resolve(data) }); 0`,
    )
    await cloud?.page.run(`opener.postMessage('ready', '*')`)
    expect(await game.page.run('heard')).toBe('ready')
    await game.page.run('cloud.close()')
    await until(() => shell.windows()).toHaveLength(1)
    await close(game)
  })

  test('a page may write to the clipboard, and is refused the rest unasked', async () => {
    const game = await open(here('/'))
    const state = (name: string) =>
      game.page.run(`navigator.permissions.query({ name: '${name}' }).then(({ state }) => state)`)
    expect(await state('clipboard-write')).toBe('granted')
    for (const name of [
      'microphone',
      'camera',
      'geolocation',
      'notifications',
      'midi',
      'clipboard-read',
    ]) {
      // The second argument puts the permission's name into the failure, which the loop would
      // otherwise hide.
      expect(await state(name), name).toBe('denied')
    }
    // press supplies the gesture that a picker requires, so the refusal can't come from the lack
    // of one. Reading through globalThis gives undefined until the name is set, where the bare
    // name would throw.
    await press(game, `showDirectoryPicker().catch(({ name }) => { refused = name })`)
    await until(() => game.page.run('globalThis.refused')).toBe('NotAllowedError')
    expect(await game.page.run('typeof documentPictureInPicture')).toBe('undefined')
    await close(game)
  })

  test('whoever has unsaved changes is asked once, and stays or goes', async () => {
    const editor = await open(here('/editor'))
    // preset and cancel are places in buttons, so both mean 'Stay': that button has the focus when
    // the question appears, as the helper below checks.
    const asked = {
      title: 'Unsaved',
      message: 'Not saved yet.',
      buttons: ['Leave', 'Stay'],
      preset: 1,
      cancel: 1,
    }
    editor.page.confirmLeaving(asked)
    /** Presses that button of the question. */
    const answer = async (place: number) => {
      // The count is taken before the first await. Called right after the load or quit that raises
      // the question, it therefore can't include the box yet, and exactly one more page must
      // follow.
      const before = pages.length
      await until(() => pages.length).toBe(before + 1)
      const box = pages.at(-1)
      await until(() => box?.run(`document.activeElement?.textContent`)).toBe('Stay')
      // The click closes the box. The promise never resolves, so run can end only by the page
      // going away, and its rejection is the proof that the box has closed.
      const closed = box?.run(
        `document.querySelectorAll('button')[${place}].click(); new Promise(() => {})`,
      )
      await expect(closed).rejects.toThrow()
    }
    const KEEP = `addEventListener('beforeunload', (event) => event.preventDefault())`
    // Chromium ignores a page's wish to be asked until somebody has used the page, so the listener
    // is set by a press and not by run.
    await press(editor, KEEP)
    editor.load(here('/next'))
    await answer(1)
    // Quitting has to ask as well, and 'Stay' must call off the whole quit: the same window is
    // used again below.
    shell.quit()
    await answer(1)
    expect(editor.page.url()).toBe(here('/editor'))
    const moved = loads(editor.page)
    editor.load(here('/next'))
    // Place 0 is 'Leave'. The next page has no such listener, so the window can then be closed
    // without another question.
    await answer(0)
    await moved
    expect(editor.page.url()).toBe(here('/next'))
    await close(editor)
  })

  test('a table that can’t be reached is told once, one that was left on the way isn’t', async () => {
    const game = await open(here('/'))
    const failed = vi.fn<(detail: Detail) => void>()
    const gone = vi.fn<(detail: Detail) => void>()
    game.page.on('failed', failed)
    game.page.on('gone', gone)
    // Nothing listens on a port that was just found unused, so the connection is refused at once.
    const closed = `http://localhost:${await unusedPort()}/`
    game.load(closed)
    await until(() => failed.mock.calls.length).toBe(1)
    expect(failed).toHaveBeenCalledWith({
      url: closed,
      description: 'connection refused',
      code: 'ERR_CONNECTION_REFUSED',
    })
    const loaded = loads(game.page)
    // The second load replaces the first, which is still waiting. Abandoning it must not count as
    // a failure, so the number of calls stays at 1.
    game.load(here('/slow'))
    game.load(here('/fast'))
    await loaded
    expect(game.page.url()).toBe(here('/fast'))
    expect(failed).toHaveBeenCalledTimes(1)
    const { session } = await game.page.there
    // Not awaited, because the page that would answer is the one that crashes. The empty catch
    // keeps a rejection from failing the run, and the close at the end shows that a crashed window
    // can still be closed.
    session.send('Page.crash').catch(() => {})
    await until(() => gone.mock.calls.length).toBe(1)
    await close(game)
  })

  test('a window gets the size it is given, as far as there is a screen', async () => {
    const game = await open(here('/'))
    expect(await shell.workArea()).toEqual(real ? { width: 1920, height: 1080 } : null)
    // The size is that of the page without any frame, hence the inner measures.
    game.contentSize(1366, 768)
    await until(() => game.page.run('[innerWidth, innerHeight]')).toEqual([1366, 768])
    await close(game)
    if (!real) return
    const large = shell.open({ width: 1800, height: 1400, preferences: safePreferences() })
    large.load(here('/'))
    // The width of 1800 fits into 1920 and stays. The height of 1400 doesn't fit into 1080 and
    // comes out as 1040, so a window that is too large is made smaller and not left to reach
    // beyond the screen.
    await until(() => large.page.run('[outerWidth, outerHeight]')).toEqual([1800, 1040])
    await close(large)
  })
})
