// One line for every known way in which the app falls over, in a file beside the saved games, so that somebody who
// asks for help has something to paste. It may end up anywhere in public: no addresses, no keys, nothing of a game,
// and nobody's name in the path to their home. Writing it must never be what crashes.
import type { ChildProcess } from 'node:child_process'
import { appendFileSync, mkdirSync, renameSync, statSync } from 'node:fs'
import { homedir, release } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { text } from '../ground/input/read.ts'
import { reasonOf } from '../ground/input/reason.ts'
import type { Window } from './shell/shell.ts'

export const MAX_BYTES = 1024 * 1024
const SAID_AT_MOST = 2000
/** By these a server ends as agreed: it was told to, or wants to be started again. */
const AGREED = [0, 75]

export type TroubleCode =
  | 'QV-START'
  | 'QV-MAIN-THROW'
  | 'QV-MAIN-REJECT'
  | 'QV-WINDOW-GONE'
  | 'QV-WINDOW-HUNG'
  | 'QV-PRELOAD-FAIL'
  | 'QV-SERVER-GONE'
  | 'QV-SERVER-SAID'

export interface Trouble {
  note(code: TroubleCode, detail: unknown): void
  watchWindow(window: Window | null, what?: string): void
  watchServer(child: ChildProcess): void
  /** Null when there is nowhere to write, and then nothing is written. */
  file: string | null
  stop(): void
}

/** What draws the windows, for the first line. */
interface Draws {
  name?: string
  version?: string
}

export function startTrouble(
  dataFolder: string | null,
  version = 'unknown',
  { name = 'shell', version: drawnBy = '?' }: Draws = {},
): Trouble {
  const file = dataFolder ? join(dataFolder, 'trouble.log') : null

  function note(code: TroubleCode, detail: unknown): void {
    if (!file || !dataFolder) return
    try {
      mkdirSync(dataFolder, { recursive: true })
      const size = statSync(file, { throwIfNoEntry: false })?.size ?? 0
      if (size > MAX_BYTES) renameSync(file, `${file}.old`)
      appendFileSync(file, line(code, detail))
    } catch {
      // A full disk is trouble enough.
    }
  }

  const thrown = (fault: unknown) => note('QV-MAIN-THROW', stackOf(fault))
  const rejected = (fault: unknown) => note('QV-MAIN-REJECT', stackOf(fault))
  process.on('uncaughtException', thrown)
  process.on('unhandledRejection', rejected)
  note(
    'QV-START',
    `Quorvell ${version} on ${process.platform} ${release()} (${name.toLowerCase()} ${drawnBy})`,
  )

  return {
    note,
    file,
    watchWindow(window, what = 'window') {
      if (!window || window.isDestroyed()) return
      const { page } = window
      page.on('gone', ({ description = 'unknown', code = '?' }) => {
        note('QV-WINDOW-GONE', `${what}: ${description} exitCode=${code}`)
      })
      page.on('hung', () => note('QV-WINDOW-HUNG', `${what}: stopped answering`))
      page.on('bridge-failed', ({ url = '', description = '' }) => {
        note('QV-PRELOAD-FAIL', `${what}: ${url} -- ${description}`)
      })
    },
    watchServer(child) {
      child.on('exit', (code, signal) => {
        if (code !== null && AGREED.includes(code)) return
        const how = code === null ? `signal ${signal}` : `code ${code}`
        note('QV-SERVER-GONE', `the game server exited with ${how}`)
      })
      child.on('error', (fault) => {
        note('QV-SERVER-GONE', `the game server could not start: ${reasonOf(fault)}`)
      })
      child.stderr?.on('data', (chunk) => {
        note('QV-SERVER-SAID', String(chunk).slice(0, SAID_AT_MOST))
      })
    },
    stop() {
      process.off('uncaughtException', thrown)
      process.off('unhandledRejection', rejected)
    },
  }
}

export function line(code: TroubleCode, detail: unknown): string {
  const [first, ...more] = mask(detail).replaceAll('\r', '').trim().split('\n')
  const rest = more.map((each) => `\n        ${each.trim()}`)
  return `${new Date().toISOString()}  ${code}  ${first}${rest.join('')}\n`
}

/** The home folder becomes "~", in each of the ways in which a path is written. */
export function mask(detail: unknown): string {
  const home = homedir()
  if (home.length <= 3) return text(detail)
  // As modules are named in a stack, where a blank is %20.
  const inStack = pathToFileURL(home).pathname
  return [home, home.replaceAll('\\', '/'), inStack].reduce(
    (masked, spelling) => masked.replaceAll(spelling, '~'),
    text(detail),
  )
}

export function stackOf(fault: unknown): string {
  return fault instanceof Error && fault.stack ? fault.stack : reasonOf(fault)
}
