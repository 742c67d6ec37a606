import { cpSync, readFileSync, realpathSync } from 'node:fs'
import { homedir } from 'node:os'
import { basename, delimiter, dirname, join } from 'node:path'
import { env } from 'node:process'
import { pathToFileURL } from 'node:url'
import { isProgram, run } from './programs.ts'
import type { System } from './system.ts'

const BROWSERS = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'microsoft-edge',
  'microsoft-edge-stable',
  'brave-browser',
  'brave-browser-stable',
]

const open = (what: string) => run('xdg-open', [what])

function findBrowser(): string | null {
  if (env.CHROMIUM) return env.CHROMIUM
  const folders = (env.PATH ?? '').split(delimiter)
  const places = BROWSERS.flatMap((name) => folders.map((folder) => join(folder, name)))
  const found = places.filter(isProgram)
  return found.find((program) => !isSnap(program)) ?? found[0] ?? null
}

/** Ubuntu's own Chromium sees neither hidden folders nor most of the system, but has a folder for itself. */
function folderOfSnap(): string | null {
  const browser = findBrowser()
  return browser && isSnap(browser)
    ? join(homedir(), 'snap', 'chromium', 'common', 'Quorvell')
    : null
}

function isSnap(program: string): boolean {
  try {
    const file = realpathSync(program)
    if (file.endsWith('/snap')) return true
    const start = readFileSync(file).subarray(0, 4096).toString('latin1')
    return start.startsWith('#!') && start.includes('/snap/bin/')
  } catch {
    return false
  }
}

export const linux: System = {
  findBrowser,
  browserFolder: (dataFolder) => folderOfSnap() ?? dataFolder,
  readable(page) {
    const folder = folderOfSnap()
    if (!folder) return page
    const copy = join(folder, basename(dirname(page)))
    cpSync(dirname(page), copy, { recursive: true })
    return join(copy, basename(page))
  },
  noBrowser:
    'Quorvell shows its windows with Chromium, Chrome, Edge or Brave, and found none of them. Install one (on Debian: apt install chromium), or name it in CHROMIUM, then try again.',
  browserFlags: (name) => [`--class=${name}`],
  unwanted: [],
  hasScreen: () => Boolean(env.DISPLAY || env.WAYLAND_DISPLAY),
  open,

  /** Marks the file in the file manager where there is one that can, and else opens the folder. */
  async showInFolder(file) {
    // A comma would part one address into two.
    const address = pathToFileURL(file).href.replaceAll(',', '%2C')
    const fault = await run('dbus-send', [
      '--session',
      '--print-reply',
      '--dest=org.freedesktop.FileManager1',
      '/org/freedesktop/FileManager1',
      'org.freedesktop.FileManager1.ShowItems',
      `array:string:${address}`,
      'string:',
    ])
    if (fault) await open(dirname(file))
  },
  notify: (title, text) => run('notify-send', ['--icon=quorvell', '--', title, text]),
  startUnseen: (program, given) => run(program, given, { patience: 0 }),
}
