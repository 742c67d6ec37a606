// The desktop shell over Chromium: every window is one of its app windows, without tabs or address bar.
import { spawn } from 'node:child_process'
import { EventEmitter } from 'node:events'
import { rmSync } from 'node:fs'
import type { Server } from 'node:net'
import { basename, join } from 'node:path'
import type { Protocol } from 'devtools-protocol'
import { reasonOf } from '../../ground/input/reason.ts'
import { appDataFolder as findAppData } from '../app-data.ts'
import { type Browser, startBrowser } from './browser.ts'
import { makeDesk } from './desk.ts'
import { onlyCopy } from './only-copy.ts'
import { quietly } from './pipe.ts'
import type { DesktopShell, WindowOptions } from './shell.ts'
import { system } from './system/system.ts'
import { type BrowserWindow, screenOf } from './window.ts'

/** As the browser calls what the app may grant. */
const PERMISSIONS: Record<string, Protocol.Browser.PermissionType> = {
  'clipboard-sanitized-write': 'clipboardSanitizedWrite',
}

type Installed = Pick<DesktopShell, 'name' | 'version' | 'packaged'>

export interface ChromiumShell extends DesktopShell {
  open(options: WindowOptions): BrowserWindow
}

export function makeChromiumShell(installed: Installed): ChromiumShell {
  const appDataFolder = findAppData()
  const dataFolder = join(appDataFolder, installed.name)
  const browserFolder = system.browserFolder(dataFolder)
  const profile = join(browserFolder, 'Local Storage')
  const events = new EventEmitter()
  const handlers = new Map<string, Parameters<DesktopShell['answer']>[1]>()
  let permissions: Protocol.Browser.PermissionType[] = []
  let copy: Server | null = null
  let starting: Promise<Browser> | null = null
  let arrive = (_: Browser) => {}
  const browser = new Promise<Browser>((resolve) => {
    arrive = resolve
  })
  /** Every window was told to close, and nobody wanted to stay. */
  let leaving = false
  /** Nobody can be asked any more. */
  let hurried = false
  let ending = false
  let again = false
  let forget = false

  const desk = makeDesk({
    browser,
    answer(from, channel, sent) {
      const handler = handlers.get(channel)
      if (!handler) throw new Error(`Nothing answers to ${channel}.`)
      return handler(from, ...sent)
    },
    onPage: (page) => void events.emit('page', page),
    onEmpty() {
      if (leaving) finish()
      else if (!ending) events.emit('all-closed')
    },
    onStay() {
      leaving = false
      again = false
    },
  })

  function start(): Promise<Browser> {
    starting ??= startBrowser(installed.name, profile).then(async (started) => {
      // Whatever isn't named here is refused from now on.
      await started.send('Browser.grantPermissions', { permissions })
      shell.versions.shell = started.version
      arrive(started)
      return started
    })
    return starting
  }

  function finish(): void {
    let held = false
    events.emit('before-quit', () => {
      held = true
    })
    if (held || ending) return
    events.emit('will-quit')
    shell.exit(0)
  }

  async function end(code: number): Promise<void> {
    if (ending) return
    ending = true
    await starting?.then(
      ({ close }) => close(),
      () => {},
    )
    if (forget) removeProfile()
    copy?.close()
    if (again) {
      const given = [...process.execArgv, ...process.argv.slice(1)]
      spawn(process.execPath, given, { detached: true, stdio: 'inherit' }).unref()
    }
    process.exit(code)
  }

  function removeProfile(): void {
    try {
      // The browser writes into it while it closes, and its last helpers a little longer.
      const all = browserFolder === dataFolder ? profile : browserFolder
      rmSync(all, { recursive: true, force: true, maxRetries: 10 })
    } catch (fault) {
      console.error(`  What the pages had stored couldn't be removed: ${reasonOf(fault)}`)
    }
  }

  /** The system is ending the session, or somebody the app. */
  function endSession(): void {
    if (!hurried) events.emit('session-end')
    hurried = true
    finish()
  }

  const shell: ChromiumShell = {
    ...installed,
    program: 'Chromium',
    versions: { shell: '', runtime: process.versions.node },
    dataFolder,
    appDataFolder,
    ready: async () => void (await start()),
    async lock(onSecondLaunch) {
      copy = await onlyCopy(dataFolder, (word) => {
        if (word === 'show') onSecondLaunch()
        else shell.quit()
      })
      if (!copy) return false
      for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, endSession)
      // The browser takes a moment, which the app needs for itself. A failure is told by `ready`.
      start().catch(() => {})
      return true
    },
    on: (event, listener) => void events.on(event, listener),
    beforeQuit: (listener) => void events.on('before-quit', listener),
    quit() {
      if (hurried || !desk.windows.size) return finish()
      leaving = true
      for (const { page } of desk.windows) {
        quietly(page.there.then(({ session }) => session.send('Page.close')))
      }
    },
    exit: (code) => void end(code),
    relaunch() {
      again = true
    },
    forgetPages() {
      forget = true
      return basename(profile)
    },
    open: desk.open,
    windows: () => [...desk.windows],
    onPage: (listener) => void events.on('page', listener),
    permissions(granted) {
      permissions = [...granted].flatMap((name) => PERMISSIONS[name] ?? [])
    },
    answer: (channel, handler) => void handlers.set(channel, handler),
    question: desk.question,
    errorBox(title, detail) {
      const buttons = ['OK']
      quietly(
        desk.question({
          warning: true,
          title,
          message: title,
          detail,
          buttons,
          preset: 0,
          cancel: 0,
        }),
      )
    },
    // An app window has no menu bar.
    menu() {},
    async workArea() {
      const [window] = desk.windows
      if (!window || !system.hasScreen()) return null
      const { width, height } = await screenOf((await window.page.there).session)
      return { width, height }
    },
    openUrl: (url) => void system.open(url),
    showInFolder: (file) => void system.showInFolder(file),
    openPath: system.open,
  }
  return shell
}
