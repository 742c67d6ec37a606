// The app as an installer puts it on a computer, used as its person uses it: its windows are pressed and read by a
// second line into the browser that draws them.
import { type ChildProcess, spawn } from 'node:child_process'
import {
  chmodSync,
  chownSync,
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { throwAwayKey } from '../desktop/update/fixtures/keys.ts'
import { sign } from '../desktop/update/signing.ts'
import { TRUSTED_KEYS, type TrustedKey } from '../desktop/update/trusted-keys.ts'
import { type PayloadFile, pack } from '../ground/payload.ts'
import { findChromium } from '../tools/chromium.mjs'
import { assemble } from '../tools/program.mjs'
import { filesIn } from '../tools/write-payload.ts'
import { type AppWindows, forgetLine, lookInto, soon } from './app-windows.ts'
import { unusedPort } from './unused-port.ts'

export interface Installed {
  /** The Node that the installer brings along. Root's own may lie where nobody else can start it. */
  node: string
  boot: string
  /** Makes another version that this copy trusts, and that trusts the same key. */
  pack(version: string): Promise<Buffer>
  /** Signs a version of a few files. */
  packFiles(version: string, files: Record<string, string>): Buffer
  remove(): void
}

/** The app is for people whom the browser treats otherwise than root, such as by a warning above its pages. */
const NOBODY = 65_534
const ordinary = process.getuid?.() === 0 ? { uid: NOBODY, gid: NOBODY } : {}

/** The whole program as an installer brings it, but that it takes its updates from this test. */
export async function installApp(installedVersion: string): Promise<Installed> {
  const home = mkdtempSync(join(tmpdir(), 'installed-'))
  chmodSync(home, 0o755)
  const node = join(home, 'node')
  copyFileSync(process.execPath, node)
  const { privateKey, trusted } = throwAwayKey()

  async function build(version: string): Promise<string> {
    const folder = join(home, version)
    await assemble(folder, version, '0.0.0.3')
    for (const name of ['boot.js', 'main.js', 'trusted-keys.js']) {
      const file = join(folder, 'desktop', name)
      writeFileSync(file, trusting(trusted, readFileSync(file, 'utf8')))
    }
    return folder
  }
  const signed = (version: string, files: PayloadFile[]) =>
    pack(files, { version, sign: (header) => sign(header, privateKey) }).bytes

  return {
    node,
    boot: join(await build(installedVersion), 'desktop', 'boot.js'),
    pack: async (version) => signed(version, filesIn(await build(version))),
    packFiles(version, files) {
      const all = Object.entries(files)
      return signed(
        version,
        all.map(([path, text]) => ({ path, bytes: Buffer.from(text) })),
      )
    },
    remove: () => rmSync(home, { recursive: true }),
  }
}

/** A built script with another key in the shipped one's place. */
function trusting({ publicKey }: TrustedKey, script: string): string {
  const base64 = (key = '') => key.split('\n')[1] ?? ''
  const [shipped] = TRUSTED_KEYS
  if (!shipped) throw new Error('The app trusts nobody.')
  return script.replaceAll(base64(shipped.publicKey), base64(publicKey))
}

export interface Person {
  /** Where everything of theirs lies. */
  data: string
  port: number
  start(): Promise<App>
  /** While a copy runs. */
  startAgain(): Promise<{ code: number | null; printed: string }>
  /** Ends the game server of the app as a crash would. */
  killServer(): void
  /** What the app and its windows have taken of this computer so far. */
  cpuSeconds(): number
  /** What was handed to the system's own programs, one line each. */
  outside(): string[]
  remove(): Promise<void>
}

export interface App extends Pick<AppWindows, 'launcher' | 'window'> {
  child: ChildProcess
  printed(): string
  ended: Promise<number | null>
  /** The copy that takes this one's place, once somebody has pressed for it. */
  reopened(press: () => Promise<void>): Promise<App>
  quit(): Promise<number | null>
}

/** Somebody with a home of their own, on a screen or without one. */
export async function makePerson(
  { node, boot }: Pick<Installed, 'node' | 'boot'>,
  env: Record<string, string>,
): Promise<Person> {
  const home = mkdtempSync(join(tmpdir(), 'person-'))
  if (ordinary.uid) chownSync(home, ordinary.uid, ordinary.gid)
  const data = join(home, '.config', 'Quorvell')
  const log = join(home, 'outside.log')
  const profile = join(data, 'Local Storage')
  const bin = join(home, 'bin')
  mkdirSync(bin)
  const script = (name: string, line: string) => {
    writeFileSync(join(bin, name), `#!/bin/sh\n${line}\n`)
    chmodSync(join(bin, name), 0o755)
  }
  script('xdg-open', `echo "$@" >> '${log}'`)
  script('notify-send', `echo "$@" >> '${log}'`)
  script('dbus-send', 'exit 1')
  script('chromium', `exec '${findChromium()}' --remote-debugging-port=0 "$@"`)
  const port = await unusedPort()
  const seen: AppWindows[] = []

  async function look(rest: Pick<App, 'child' | 'printed' | 'ended'>): Promise<App> {
    const windows = await lookInto(profile)
    seen.push(windows)
    return {
      ...rest,
      ...windows,
      async reopened(press) {
        await windows.gone(press)
        return look(rest)
      },
      async quit() {
        await windows.closeAll()
        return rest.ended
      },
    }
  }

  function launch() {
    const child = spawn(node, [boot], {
      ...ordinary,
      env: {
        HOME: home,
        PATH: `${bin}:${process.env.PATH}`,
        QUORVELL_PORT: String(port),
        ...env,
      },
    })
    let printed = ''
    for (const stream of [child.stdout, child.stderr]) {
      stream.on('data', (text) => {
        printed += text
      })
    }
    // Also with every copy that took its place.
    const ended = new Promise<number | null>((resolve) => child.on('close', resolve))
    return { child, ended, printed: () => printed }
  }

  return {
    data,
    port,
    start() {
      forgetLine(profile)
      return look(launch())
    },
    async startAgain() {
      const { ended, printed } = launch()
      return { code: await ended, printed: printed() }
    },
    killServer() {
      for (const pid of processesOf(home)) {
        if (about(pid, 'cmdline').some((each) => each.endsWith('server/start.js'))) {
          end(pid)
        }
      }
    },
    cpuSeconds: () => processesOf(home).reduce((sum, pid) => sum + cpuSecondsOf(pid), 0),
    outside: () => (existsSync(log) ? readFileSync(log, 'utf8').trim().split('\n') : []),
    async remove() {
      for (const { leave } of seen) await leave()
      // Whatever still runs after a test that has failed.
      await soon(() => {
        const left = processesOf(home)
        for (const pid of left) end(pid)
        return left.length === 0 || undefined
      })
      rmSync(home, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 })
    },
  }
}

function end(pid: number): void {
  try {
    process.kill(pid, 'SIGKILL')
  } catch {
    // It has just ended by itself.
  }
}

/** The browser's own helpers don't show their environment, but name the folder that they write into. */
function processesOf(home: string): number[] {
  return readdirSync('/proc')
    .map(Number)
    .filter((pid) => pid && `${about(pid, 'environ')} ${about(pid, 'cmdline')}`.includes(home))
}

/** The system counts in hundredths. */
function cpuSecondsOf(pid: number): number {
  const [stat = ''] = about(pid, 'stat')
  // After the name, which may hold anything.
  const [, , , , , , , , , , , , user, system] = stat.slice(stat.lastIndexOf(')')).split(' ')
  return (Number(user) + Number(system)) / 100
}

function about(pid: number, what: 'cmdline' | 'environ' | 'stat'): string[] {
  try {
    return readFileSync(`/proc/${pid}/${what}`, 'utf8').split('\0')
  } catch {
    return []
  }
}
