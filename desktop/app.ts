// The order in which the app starts and ends.
import { randomBytes } from 'node:crypto'
import { join } from 'node:path'
import { reasonOf } from '../ground/input/reason.ts'
import { isNewer } from '../ground/versions.ts'
import { LauncherAccount } from './account/account.ts'
import { answerLauncher } from './bridge.ts'
import { copyOnce, startAutosave } from './games/autosave.ts'
import { makeHosting } from './games/hosting.ts'
import { makeSharing } from './relay/sharing.ts'
import type { Running } from './running.ts'
import { CLOUD_PAGE, SERVICE } from './service.ts'
import { lockDown } from './shell/lockdown.ts'
import type { DesktopShell } from './shell/shell.ts'
import { startTrouble, type Trouble } from './trouble.ts'
import { keepOnly } from './update/apply-payload.ts'
import { checkRunning, trustedKeysFor } from './update/self-check.ts'
import { readState, versionsDir, writeState } from './update/version-record.ts'
import { install as installMenu } from './windows/menu.ts'
import { makeWindows } from './windows/windows.ts'

interface Given {
  running: Running
  /** Null for a copy that runs from its source. */
  installerVersion: string | null
  /** The scripts of the running copy, which the server's lie beside. */
  scripts: string
}

/** Until the log is open. */
const standBy: Trouble = {
  note() {},
  watchWindow() {},
  watchServer() {},
  file: null,
  stop() {},
}

export async function startApp(shell: DesktopShell, given: Given): Promise<void> {
  const { running, installerVersion, scripts } = given
  const { dataFolder } = shell
  const [tables, backups] = [join(dataFolder, 'tables'), join(dataFolder, 'backups')]
  let trouble = standBy
  let stopBackups = () => {}
  let isEnding = false

  lockDown(shell, CLOUD_PAGE)
  const relaySecret = randomBytes(24).toString('hex')
  const account = new LauncherAccount(dataFolder)
  const hosting = makeHosting({
    entry: join(scripts, '..', 'server', 'start.js'),
    dataFolder,
    relaySecret,
    tier: () => account.tier(),
    onState: () => windows.showServer(),
    onStopped: () => void sharing.stopSharing(),
    trouble: () => trouble,
  })
  const sharing = makeSharing({
    server: hosting.state,
    cookie: () => account.cookie,
    relaySecret,
    onState: (state) => windows.tellLauncher('relay:state', state),
  })
  const windows = makeWindows({
    shell,
    launcher: join(scripts, 'launcher'),
    server: hosting,
    trouble: () => trouble,
  })
  answerLauncher({
    shell,
    running,
    installerVersion,
    account,
    hosting,
    sharing,
    windows,
    trouble: () => trouble,
  })

  const comeForward = () => {
    // Its windows are gone, and its server still writes the games down.
    if (isEnding) shell.relaunch()
    else windows.showLauncher()
  }
  // Another copy runs already, and has come forward.
  if (!(await shell.lock(comeForward))) return shell.quit()
  shell.on('activate', () => {
    if (shell.windows().length === 0) windows.createLauncherWindow()
  })
  shell.on('all-closed', () => {
    if (process.platform !== 'darwin') shell.quit()
  })
  shell.beforeQuit((hold) => {
    isEnding = true
    if (!hosting.isOurs()) return
    hold()
    void hosting.endServer().then(() => shell.quit())
  })
  shell.on('session-end', () => void hosting.endServer())
  shell.on('will-quit', () => {
    stopBackups()
    try {
      copyOnce(tables, backups)
    } catch (fault) {
      console.error(`  Last backup on the way out didn't run: ${reasonOf(fault)}`)
    }
    sharing.stopSharing()
  })

  await shell.ready()
  trouble = startTrouble(dataFolder, running.version, {
    name: shell.program,
    version: shell.versions.shell,
  })

  const keys = await trustedKeysFor(running.installed.desktop)
  const checked = checkRunning(running, keys, { readState, writeState })
  if (!checked.ok) {
    await shell.question({
      warning: true,
      title: 'Quorvell',
      message: `Version ${checked.version} was changed after it was downloaded, so it won’t be run.`,
      detail:
        'Quorvell will reopen on the version that came with the installer. Press "Check for updates" there to download a fresh copy.',
      buttons: ['Reopen'],
      preset: 0,
      cancel: 0,
    })
    shell.relaunch()
    return shell.exit(0)
  }
  installMenu(shell, SERVICE)
  windows.createLauncherWindow()
  if (shell.packaged || running.kind === 'downloaded') {
    const { removed } = keepOnly(versionsDir(), [versionToKeep(running)])
    if (removed.length > 0) console.log(`  Removed old versions: ${removed.join(', ')}`)
  }
  stopBackups = startAutosave(tables, backups, { log: (line) => console.log(`  ${line}`) })
}

function versionToKeep({ kind, version }: Running): string | null {
  if (kind === 'downloaded') return version
  // On a full disk boot can't note down that it starts the newest one, which then waits for better days.
  const { current, bad } = readState()
  return current && isNewer(current, version) && !bad.includes(current) ? current : null
}
