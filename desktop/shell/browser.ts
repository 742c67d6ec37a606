// Starts the browser that draws the windows, on a profile that nothing else uses.
import { type ChildProcess, spawn } from 'node:child_process'
import { lstatSync, mkdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { Readable, Writable } from 'node:stream'
import { setTimeout as wait } from 'node:timers/promises'
import { inAMoment } from '../../ground/files/held.ts'
import { replaceFile } from '../../ground/files/replace-file.ts'
import { isRecord, record, type Untrusted } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import type { Milliseconds } from '../../protocol/basics.ts'
import { makePipe, type Pipe, quietly } from './pipe.ts'
import { system } from './system/system.ts'

export interface Browser extends Pipe {
  version: string
  /** Opens an app window, whose page then reports like any other. */
  openWindow(url: string): void
  close(): Promise<void>
  ended: Promise<number | null>
}

/** The browser of a copy that has just ended may still hold the profile. */
const ATTEMPTS = 20
const BETWEEN_MS: Milliseconds = 250
const CLOSING_MS: Milliseconds = 5000

const OCCUPIED =
  'Another program is using the folder that Quorvell’s windows need. Close it, then try again.'
const FORBIDDEN =
  'The browser isn’t allowed to show Quorvell’s windows. On a company’s or a school’s computer, ask whoever looks after it to allow “remote debugging” for the browser.'
const UNWRITABLE =
  'Quorvell can’t keep anything in its folder. See that the disk has room, then try again.'

const BLOCKED = 2
const PREFERENCES = {
  // No link starts another program: only the system's browser is ever handed an address, and not by this one.
  policy: {
    url_blocklist: ['*'],
    url_allowlist: 'http https file data blob about chrome devtools'
      .split(' ')
      .map((scheme) => `${scheme}:*`),
  },
  browser: { enable_spellchecking: false },
  translate: { enabled: false },
  credentials_enable_service: false,
  // Without a toolbar to hang on, the list of downloads flashes half outside the window. The pages say what they saved.
  download_bubble: { partial_view_enabled: false },
  hardware: { screen_capture_enabled: false },
  profile: {
    // Where a page asks by having somebody choose, there is no permission that could be refused.
    default_content_setting_values: {
      usb_guard: BLOCKED,
      serial_guard: BLOCKED,
      hid_guard: BLOCKED,
      bluetooth_guard: BLOCKED,
      file_system_read_guard: BLOCKED,
      file_system_write_guard: BLOCKED,
    },
  },
}

/** By it a page opens a window that floats over all others, and waits for ever where that window is refused. */
const FLOATING = 'DocumentPictureInPictureAPI'

export async function startBrowser(name: string, profile: string): Promise<Browser> {
  const program = system.findBrowser()
  if (!program) throw new Error(system.noBrowser)
  const headless = !system.hasScreen()
  const flags = [
    `--user-data-dir=${profile}`,
    '--no-first-run',
    '--no-default-browser-check',
    '--disable-search-engine-choice-screen',
    '--password-store=basic',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-breakpad',
    `--disable-features=${[FLOATING, ...system.unwanted]}`,
    ...system.browserFlags(name),
    ...(headless ? ['--headless=new'] : []),
    // Chromium has no sandbox for root, and without the second flag every window would say so.
    ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
  ]
  // Caches and crash reports would else lie outside the user's data folder, and outlive an uninstall.
  const env = {
    ...process.env,
    CHROME_CONFIG_HOME: profile,
    XDG_CACHE_HOME: join(profile, 'Cache'),
  }
  prepare(profile)

  // In a group of its own: Ctrl+C in a terminal is for the app, which then closes the windows itself.
  const start = (line: 'pipe' | 'ignore', ...more: string[]) =>
    spawn(program, [...flags, ...more], {
      env,
      detached: true,
      stdio: ['ignore', 'ignore', 'ignore', line, line],
    })

  for (let attempt = 1; attempt <= ATTEMPTS; attempt += 1) {
    const child = start('pipe', '--remote-debugging-pipe', '--no-startup-window')
    let fault: Error | undefined
    child.on('error', (what) => {
      fault = what
    })
    const ended = new Promise<number | null>((resolve) => child.on('close', resolve))
    const pipe = connect(child)
    try {
      const { product } = await pipe.send('Browser.getVersion')
      return {
        ...pipe,
        version: product.replace(/^.*\//, ''),
        openWindow(url) {
          if (headless) quietly(pipe.send('Target.createTarget', { url, newWindow: true }))
          // The browser that already runs takes this over.
          else start('ignore', `--app=${url}`).unref()
        },
        async close() {
          quietly(pipe.send('Browser.close'))
          const late = setTimeout(() => child.kill('SIGKILL'), CLOSING_MS)
          await ended
          clearTimeout(late)
        },
        ended,
      }
    } catch {
      const code = await ended
      if (fault) throw new Error(system.noBrowser, { cause: fault })
      // With 0 it has left everything to another browser, which still has the profile.
      if (code !== 0)
        throw new Error(
          `The browser that draws Quorvell’s windows ended with code ${code}. Update it or install it anew, then try again.`,
        )
      await wait(BETWEEN_MS)
    }
  }
  throw new Error(isHeld(profile) ? OCCUPIED : FORBIDDEN)
}

/** A browser that runs leaves one of these in its profile. */
const isHeld = (profile: string) =>
  ['SingletonLock', 'lockfile'].some((name) =>
    lstatSync(join(profile, name), { throwIfNoEntry: false }),
  )

function connect({ stdio: [, , , commands, answers] }: ChildProcess): Pipe {
  if (commands instanceof Writable && answers instanceof Readable) {
    return makePipe(commands, answers)
  }
  throw new Error('The browser was started without a line to it.')
}

/** The browser keeps what it finds there, so what an older version of the app wrote is brought up to date. */
function prepare(profile: string): void {
  const folder = join(profile, 'Default')
  const file = join(folder, 'Preferences')
  let before: unknown
  try {
    before = JSON.parse(inAMoment(() => readFileSync(file, 'utf8')))
  } catch {
    before = null
  }
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 })
    replaceFile(file, JSON.stringify(laidOver(before, PREFERENCES)), { mode: 0o600 })
  } catch (fault) {
    // On a full disk, somebody still gets to their games with the ones from before.
    if (!before) throw new Error(`${UNWRITABLE} (${reasonOf(fault)})`, { cause: fault })
  }
}

function laidOver(before: unknown, ours: Untrusted): Untrusted {
  const merged = Object.entries(ours).map(([name, value]) => [
    name,
    isRecord(value) ? laidOver(record(before)[name], value) : value,
  ])
  return { ...record(before), ...Object.fromEntries(merged) }
}
