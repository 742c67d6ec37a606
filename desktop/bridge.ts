// What answers the launcher. Its page shows names from the disk and from the service, so it is heard as a stranger is:
// nothing that it sends is believed.
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { listTables } from '../ground/files/saved-tables.ts'
import { number, record, text } from '../ground/input/read.ts'
import { reasonOf } from '../ground/input/reason.ts'
import { allFitting, isFlag, isNumber, isText, orNull, shape } from '../ground/input/shape.ts'
import type { GameRecord, Milliseconds } from '../protocol/index.ts'
import type { LauncherAccount } from './account/account.ts'
import { signInWithBrowser } from './account/browser-sign-in.ts'
import type { BridgeCalls } from './bridge-contract.ts'
import { create, isTheirs, list, userDirFor } from './games/game-systems.ts'
import { DEFAULT_PORT, type Hosting } from './games/hosting.ts'
import { openTable } from './games/open-table.ts'
import type { Sharing } from './relay/sharing.ts'
import type { Running } from './running.ts'
import { SERVICE } from './service.ts'
import { openOutside } from './shell/lockdown.ts'
import type { DesktopShell, Page } from './shell/shell.ts'
import { stackOf, type Trouble } from './trouble.ts'
import { runUninstall } from './uninstall/run-uninstall.ts'
import { appRemoval, survey } from './uninstall/uninstall.ts'
import { makeUpdates } from './update/check-and-install.ts'
import { choicesFor, resolve } from './windows/window-size.ts'
import type { Windows } from './windows/windows.ts'

const SERVICE_MS: Milliseconds = 8000
const MAX_GAMES = 50

interface App {
  shell: DesktopShell
  running: Running
  installerVersion: string | null
  account: LauncherAccount
  hosting: Hosting
  sharing: Sharing
  windows: Windows
  trouble: () => Pick<Trouble, 'note'>
}

/** Channel by channel; whatever was sent is still to be read. */
type Handlers = {
  [Channel in keyof BridgeCalls]: (
    from: Page,
    ...sent: unknown[]
  ) => ReturnType<BridgeCalls[Channel]> | Promise<ReturnType<BridgeCalls[Channel]>>
}

/** The one wrapper round every call: who asks, and what becomes of a handler that fails. */
export function answerLauncher(app: App): void {
  const { shell, windows, trouble } = app
  for (const [channel, handle] of Object.entries(handlersFor(app))) {
    shell.answer(channel, async (from, ...sent) => {
      if (!windows.isLauncher(from)) throw new Error('Only the launcher may ask for that.')
      try {
        return await handle(from, ...sent)
      } catch (fault) {
        trouble().note('QV-MAIN-THROW', `${channel}: ${stackOf(fault)}`)
        throw fault
      }
    })
  }
}

function handlersFor(app: App): Handlers {
  const { shell, running, account, hosting, sharing, windows } = app
  const { dataFolder } = shell
  const tables = join(dataFolder, 'tables')
  const updates = makeUpdates(shell, running)

  return {
    async 'server:start'(_, options) {
      const { port, gameId } = record(options)
      const state = await hosting.startServer(number(port) ?? DEFAULT_PORT)
      if (!state.running || !state.local) return state
      const named = ({ id }: GameRecord) => id === gameId
      const name = savedGames(tables).find(named)?.name ?? ''
      const game = typeof gameId === 'string' ? { id: gameId, name } : null
      await windows.openOwnGame(state.local, game)
      return windows.serverState()
    },
    'server:stop': () => hosting.stopServer(),
    'server:state': () => windows.serverState(),
    'relay:start': () => sharing.startSharing(),
    'relay:stop': () => sharing.stopSharing(),
    'relay:state': () => sharing.state(),

    'games:saved': () => ({ ok: true, games: savedGames(tables) }),
    'games:public': () => publicGames(),
    'game:open': (_, url) => openTable(text(url), running.version, windows.openGameWindow),

    'systems:list': () => list(dataFolder),
    async 'systems:create'(_, name, pool) {
      let made: ReturnType<typeof create>
      try {
        made = create(dataFolder, text(name), { pool: pool === true })
      } catch (fault) {
        return { ok: false, error: reasonOf(fault) }
      }
      const opened = await windows.openEditor(made.id)
      return opened.ok ? made : { ...made, note: opened.error }
    },
    async 'systems:open'(_, file) {
      const path = text(file)
      if (!isTheirs(dataFolder, path)) {
        return { ok: false, error: 'Only your own game systems can be opened from here.' }
      }
      if (await shell.openPath(path)) shell.showInFolder(path)
      return { ok: true }
    },
    'systems:edit': (_, id) => windows.openEditor(typeof id === 'string' ? id : 'start'),
    async 'systems:folder'() {
      const folder = userDirFor(dataFolder)
      mkdirSync(folder, { recursive: true })
      await shell.openPath(folder)
      return { ok: true }
    },

    'account:me': () => account.me(),
    'account:config': () => account.config(),
    'account:service': () => SERVICE,
    'account:signIn': (_, login, password) => account.signIn(text(login), text(password)),
    'account:finishCode': (_, challenge, code, trust) =>
      account.finishCode(text(challenge), text(code), trust === true),
    'account:sendLink': (_, email) => account.sendLink(text(email)),
    'account:resend': () => account.resendConfirmation(),
    'account:signInWithBrowser': (_, page) =>
      signInWithBrowser(account, page === 'sign-up' ? 'sign-up' : 'sign-in', (url) =>
        openOutside(shell, url),
      ),
    'account:cancelBrowserSignIn'() {
      account.cancelBrowserSignIn()
      return { ok: true }
    },
    'account:signOut': () => account.signOut(),

    'update:check': () => updates.check(),
    'update:install': (from) => updates.install((percent) => from.send('update-progress', percent)),
    'update:restart'() {
      shell.relaunch()
      shell.quit()
    },

    'shell:openExternal'(_, url) {
      openOutside(shell, text(url))
    },
    async 'window:choices'() {
      const screen = await windows.workArea()
      const chosen = resolve(windows.savedWindowChoice(), screen).id
      return { choices: choicesFor(screen), chosen, screen }
    },
    async 'window:choose'(_, id) {
      const ok = await windows.saveWindowChoice(text(id))
      return { ok, chosen: resolve(windows.savedWindowChoice(), await windows.workArea()).id }
    },
    'app:info': () => ({
      version: running.version,
      installerVersion: app.installerVersion,
      platform: process.platform,
      shell: { name: shell.program, version: shell.versions.shell },
      runtime: { name: 'Node', version: shell.versions.runtime },
    }),

    'uninstall:survey': () => ({ ...survey(dataFolder), app: appRemoval() }),
    'uninstall:run'(_, options) {
      account.forget()
      return runUninstall(shell, hosting.endServer, options)
    },
  }
}

function savedGames(folder: string): GameRecord[] {
  return listTables(folder).map(({ id, name, locked, gm, players, savedAt }) => {
    // Nobody is at a saved game, and its rules are named once it is opened.
    return { id, name, locked, gm, players, savedAt, online: 0, system: null }
  })
}

const isGame = shape<GameRecord>({
  id: isText,
  name: isText,
  locked: isFlag,
  gm: orNull(isText),
  players: isNumber,
  online: isNumber,
  savedAt: isNumber,
  system: orNull(isText),
})

async function publicGames(): Promise<ReturnType<BridgeCalls['games:public']>> {
  try {
    const signal = AbortSignal.timeout(SERVICE_MS)
    const response = await fetch(`${SERVICE}/api/games`, { signal })
    const { games } = record(await response.json())
    return { ok: true, games: allFitting(games, isGame).slice(0, MAX_GAMES) }
  } catch (fault) {
    return { ok: false, error: reasonOf(fault) }
  }
}
