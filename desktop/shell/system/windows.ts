import { join } from 'node:path'
import { env } from 'node:process'
import { isProgram, run } from './programs.ts'
import type { System } from './system.ts'

/** The first comes with the system. */
const BROWSERS = [
  ['Microsoft', 'Edge', 'Application', 'msedge.exe'],
  ['Google', 'Chrome', 'Application', 'chrome.exe'],
]

/**
 * It hands what it is given to the desktop, which opens it as its person even for an app that an administrator started,
 * and ends with 1 when all went well. Without the quotes, a comma would part one address into two.
 */
const explorer = (given: string) =>
  run('explorer.exe', [given], { anyCode: true, windowsVerbatimArguments: true })

/**
 * Without a window of its own, and only for as long as the app runs: the way to let go of it would leave it without a
 * console too, and then it ends at once.
 */
function powershell(script: string): Promise<string> {
  // So no character of a name or a sentence can break the command line.
  const encoded = Buffer.from(script, 'utf16le').toString('base64')
  return run('powershell.exe', ['-NoProfile', '-NonInteractive', '-EncodedCommand', encoded], {
    detached: false,
    windowsHide: true,
    patience: Number.POSITIVE_INFINITY,
  })
}

/** PowerShell ends a text at a typographic apostrophe as well as at a plain one. */
export const quoted = (text: string) => `'${text.replace(/['‘’‚‛]/g, '$&$&')}'`

export const windows: System = {
  findBrowser() {
    if (env.CHROMIUM) return env.CHROMIUM
    const homes = [env['ProgramFiles(x86)'], env.ProgramFiles, env.LOCALAPPDATA]
    const places = BROWSERS.flatMap((path) =>
      homes.flatMap((home) => (home ? join(home, ...path) : [])),
    )
    return places.find(isProgram) ?? null
  },
  browserFolder: (dataFolder) => dataFolder,
  readable: (page) => page,
  noBrowser:
    'Quorvell shows its windows with Microsoft Edge or Google Chrome, and neither was found. Install one of them, then open Quorvell again.',
  browserFlags: () => [
    '--disable-background-mode',
    '--disable-sync',
    '--no-service-autorun',
    // Without these it may start itself anew, and the new one has no line to the app.
    '--do-not-de-elevate',
    '--edge-skip-compat-layer-relaunch',
  ],
  unwanted: [
    'msForceBrowserSignIn',
    'msImplicitSignin',
    // What appears beside marked text.
    'msWebOOUI',
    // Drawing with the right button.
    'msEdgeMouseGestureDefaultEnabled',
    'msEdgeMouseGestureSupported',
  ],
  hasScreen: () => true,
  open: (what) => explorer(`"${what}"`),
  async showInFolder(file) {
    await explorer(`/select,"${file}"`)
  },
  notify: (title, text) =>
    powershell(`Add-Type -AssemblyName System.Windows.Forms
# The first window of a hidden program is hidden too.
$front = New-Object System.Windows.Forms.Form -Property @{ TopMost = $true; ShowInTaskbar = $false; Opacity = 0 }
$front.Show()
$front.Show()
[System.Windows.Forms.MessageBox]::Show($front, ${quoted(text)}, ${quoted(title)}, 'OK', 'Warning')`),
  startUnseen: (program, given) =>
    powershell(
      `Start-Process ${quoted(program)} -WindowStyle Hidden -ArgumentList ${given.map(quoted).join(', ')}`,
    ),
}
