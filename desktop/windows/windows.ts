// The app's windows: the launcher, one game and one editor at most. Only the launcher gets the bridge; the others show
// the pages of a game server, possibly another person's.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { whenFree } from '../../ground/files/held.ts'
import { replaceFile } from '../../ground/files/replace-file.ts'
import { type Milliseconds, withEditorKey } from '../../protocol/index.ts'
import type { BridgePushes, Refused, ServerState } from '../bridge-contract.ts'
import { watch } from '../games/game-systems.ts'
import type { Hosting } from '../games/hosting.ts'
import { openOutside, safePreferences } from '../shell/lockdown.ts'
import type { DesktopShell, Page, Size, Window, WindowOptions } from '../shell/shell.ts'
import type { Trouble } from '../trouble.ts'
import { allowDevTools } from './menu.ts'
import { FILE, isChoice, MIN_HEIGHT, MIN_WIDTH, resolve } from './window-size.ts'

const BACKGROUND = '#14121a'

const GAME: WindowOptions = {
  width: 1280,
  height: 860,
  minWidth: MIN_WIDTH,
  minHeight: MIN_HEIGHT,
  title: 'Quorvell — Table',
  background: BACKGROUND,
  preferences: safePreferences(),
}

const EDITOR: WindowOptions = {
  width: 1320,
  height: 900,
  minWidth: 760,
  minHeight: 560,
  title: 'Quorvell — Game systems',
  background: BACKGROUND,
  preferences: safePreferences(),
}

/** Its pages are all called like the launcher, and the three windows are told apart by this. */
function keepTitle(page: Page, { title }: WindowOptions): void {
  page.on('loaded', () => {
    page.run(`document.title = ${JSON.stringify(title)}`).catch(() => {})
  })
}

/** Whoever plays in the app needn't be told that there is one. */
const DISMISS_APP_BANNER = `try {
  localStorage.setItem('quorvell.appBanner', 'dismissed')
} catch {}
dispatchEvent(new Event('quorvell:dismiss-app-banner'))`

const NOT_OUR_EDITOR =
  'The game server that runs here was started without this app, and has game systems of its own. To change those, open the address that it printed when it started, and add “?edit-system” in the browser’s address bar.'

const CHECKS = 60
const BETWEEN_MS: Milliseconds = 250

interface Around {
  shell: DesktopShell
  /** The folder with the launcher's page and its end of the bridge. */
  launcher: string
  server: Pick<Hosting, 'startServer' | 'state' | 'editorKey'>
  trouble: () => Pick<Trouble, 'watchWindow'>
}

export type Windows = ReturnType<typeof makeWindows>

export function makeWindows({ shell, launcher: folder, server, trouble }: Around) {
  const { dataFolder } = shell
  let launcher: Window | null = null
  let game: Window | null = null
  /** The game window shows somebody else's table. */
  let away = false
  /** Where the game window was last at home, for as long as that server runs. */
  let left: string | null = null
  let editor: Window | null = null

  /** On a small screen it takes all that there is. */
  function openWhole(options: WindowOptions): Window {
    const window = shell.open(options)
    const { width, height } = options
    workArea().then(
      (screen) => {
        const small = screen.width < width || screen.height < height
        if (screen.width > 0 && small) window.maximize()
      },
      // Closed before it was there.
      () => {},
    )
    return window
  }

  function createLauncherWindow(): void {
    const window = openWhole({
      width: 1180,
      height: 780,
      minWidth: 960,
      minHeight: 640,
      title: 'Quorvell',
      background: BACKGROUND,
      preferences: safePreferences({ bridge: join(folder, 'preload.js') }),
    })
    launcher = window
    const { page } = window
    trouble().watchWindow(window, 'launcher')
    allowDevTools(page)
    page.onOpen((url) => {
      openOutside(shell, url)
      return 'refuse'
    })
    const systems = watch(dataFolder, () => page.send('systems:changed'))
    window.on('closed', () => {
      systems.stop()
      launcher = null
    })
    window.loadFile(join(folder, 'index.html'))
  }

  function noteLeaving(): void {
    if (game && !away) left = game.page.url()
  }

  async function openGameWindow(address: string): Promise<void> {
    const url = withFoldingSplash(address)
    noteLeaving()
    away = !url.startsWith(`${server.state().local}/`)
    if (game) {
      game.load(url)
      game.focus()
      showServer()
      return
    }
    const window = shell.open(GAME)
    game = window
    showServer()
    const { page } = window
    window.on('closed', () => {
      noteLeaving()
      game = null
      showServer()
    })
    trouble().watchWindow(window, 'game')
    allowDevTools(page)
    keepTitle(page, GAME)
    page.on('loaded', () => {
      // A page that goes away meanwhile needs it no more.
      page.run(DISMISS_APP_BANNER).catch(() => {})
    })
    page.on('failed', ({ url = '', description = '', code = '' }) => {
      shell.errorBox(
        'Could not reach that table',
        `Quorvell couldn't load ${url}

${description} (${code})

Check that the host has clicked "Host Game", that you typed the address correctly, and that you're on the same network.`,
      )
    })
    window.load(url)
    const size = resolve(savedWindowChoice(), await workArea())
    if (size.kind === 'fullscreen') window.fullScreen()
    else if (size.kind === 'fit') window.maximize()
    else {
      window.contentSize(size.width, size.height)
      window.center()
    }
  }

  /** Opens a game system, or with "start" the editor's first page. */
  async function openEditor(id: string): Promise<{ ok: true } | Refused> {
    let state = await server.startServer()
    for (let checks = 0; state.starting && checks < CHECKS; checks++) {
      await wait(BETWEEN_MS)
      state = server.state()
    }
    if (!state.running || !state.local) {
      const error = state.error ?? 'The game server didn’t start, so the editor can’t open.'
      return { ok: false, error }
    }
    const key = server.editorKey()
    if (key === null) return { ok: false, error: NOT_OUR_EDITOR }
    const url = withEditorKey(
      `${state.local}/?edit-system=${encodeURIComponent(id || 'start')}`,
      key,
    )
    if (editor) {
      editor.load(url)
      editor.focus()
      return { ok: true }
    }
    const window = openWhole(EDITOR)
    editor = window
    window.on('closed', () => {
      editor = null
    })
    allowDevTools(window.page)
    keepTitle(window.page, EDITOR)
    window.page.confirmLeaving({
      title: 'Unsaved changes',
      message: 'You have changes to this game that aren’t saved yet.',
      buttons: ['Leave without saving', 'Stay and save'],
      preset: 1,
      cancel: 1,
    })
    window.load(url)
    return { ok: true }
  }

  function serverState(): ServerState {
    const state = server.state()
    return { ...state, tableClosed: state.running && (game === null || away) }
  }

  function showServer(): void {
    const state = serverState()
    if (!state.running) left = null
    launcher?.page.send('server-state', state)
  }

  async function workArea(): Promise<Size> {
    return (await shell.workArea()) ?? { width: 0, height: 0 }
  }

  function savedWindowChoice(): unknown {
    try {
      return JSON.parse(readFileSync(join(dataFolder, FILE), 'utf8'))
    } catch {
      return {}
    }
  }

  return {
    createLauncherWindow,
    openGameWindow,
    openEditor,
    serverState,
    showServer,
    workArea,
    savedWindowChoice,

    /** The game of a server that runs; without one the one whose window was closed, or a new one. */
    openOwnGame(local: string, game: { id: string; name: string } | null): Promise<void> {
      const page = game
        ? `?${new URLSearchParams({ game: game.id, ...(game.name && { name: game.name }) })}`
        : '?host'
      const back = !game && left?.startsWith(`${local}/`) ? left : null
      const key = server.editorKey()
      const address = back ?? `${local}/${page}`
      return openGameWindow(key === null ? address : withEditorKey(address, key))
    },

    isLauncher: (page: Page) => page === launcher?.page,

    /** Nobody else: the other windows show pages of strangers. */
    tellLauncher<Channel extends keyof BridgePushes>(
      channel: Channel,
      payload: BridgePushes[Channel],
    ): void {
      launcher?.page.send(channel, payload)
    },

    /** Closed beside a game that goes on, it comes back: only there are the code to join and the way to stop. */
    showLauncher(): void {
      if (!launcher && (game || editor)) createLauncherWindow()
      launcher?.restore()
      launcher?.focus()
    },

    /** Whether it was saved. */
    async saveWindowChoice(id: string): Promise<boolean> {
      if (!isChoice(id, await workArea())) return false
      try {
        const chosen = JSON.stringify({ window: id }, null, 2)
        await whenFree(() => replaceFile(join(dataFolder, FILE), chosen))
        return true
      } catch {
        return false
      }
    },
  }
}

/** The game opens with a short splash, since the launcher has greeted already. */
export function withFoldingSplash(address: string): string {
  if (!URL.canParse(address)) return address
  const url = new URL(address)
  if (url.searchParams.has('splash')) return address
  url.searchParams.set('splash', 'fold')
  return url.href
}
