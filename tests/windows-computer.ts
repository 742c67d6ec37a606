// A Windows computer, as far as Wine is one. Its browser is a small program that carries the app's line to the Chromium
// of this machine, so that a test sees real windows.
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createServer, type Server, type Socket } from 'node:net'
import { tmpdir, userInfo } from 'node:os'
import { join } from 'node:path'
import { Readable, Writable } from 'node:stream'
import { findChromium } from '../tools/chromium.mjs'
import { nodeFor } from '../tools/installers/node.ts'
import { windowsProgram } from '../tools/installers/windows-program.mjs'

export interface WindowsComputer {
  /** Of the person who sits there. */
  home: string
  /** What it calls a file of this machine. */
  pathOf(file: string): string
  /** Of the real browser. */
  profile: string
  /** Answers the code that the program ended with. */
  run(program: string, ...given: string[]): Promise<number | null>
  remove(): Promise<void>
}

/** Commands come and answers go by the files 3 and 4, as the app's own browser has them. */
const BROWSER = `const { createReadStream, writeSync } = require('node:fs')
const flags = process.argv.slice(2)
const line = require('node:net').connect(Number(process.env.BROWSER_PORT), '127.0.0.1')
line.write(JSON.stringify(flags) + '\\n')
if (flags.includes('--remote-debugging-pipe')) createReadStream('', { fd: 3 }).on('error', () => {}).pipe(line)
line.on('data', (bytes) => {
  for (let at = 0; at < bytes.length; ) at += writeSync(4, bytes, at)
})
line.on('error', () => {}).on('close', () => process.exit())`

/** Wine refuses what `fetch` asks of a connection before there is one. Windows doesn't. */
const NO_KEEP_ALIVE =
  'import { Socket } from "node:net"; Socket.prototype.setKeepAlive = function () { return this }'

export async function startWindows(
  screen: string,
  env: Record<string, string>,
): Promise<WindowsComputer> {
  const folder = mkdtempSync(join(tmpdir(), 'windows-'))
  const [drive, profile] = [join(folder, 'wine', 'drive_c'), join(folder, 'profile')]
  const browsers = await serveBrowsers(screen, drive, profile)
  const address = browsers.address()

  function run(program: string, ...given: string[]): Promise<number | null> {
    const child = spawn(program, given, {
      // Without DISPLAY: Windows has none.
      env: {
        PATH: process.env.PATH,
        HOME: folder,
        WINEPREFIX: join(folder, 'wine'),
        WINEDEBUG: '-all',
        // It would put what is installed into the menus of this machine.
        WINEDLLOVERRIDES: 'winemenubuilder.exe=d',
        // The system that Wine claims to be is too old for Node.
        NODE_SKIP_PLATFORM_CHECK: '1',
        NODE_OPTIONS: `--import=data:text/javascript,${encodeURIComponent(NO_KEEP_ALIVE)}`,
        BROWSER_PORT: String(typeof address === 'object' ? address?.port : ''),
        CHROMIUM: 'C:\\edge.exe',
        ...env,
      },
      stdio: 'ignore',
    })
    return new Promise((resolve) => child.on('exit', resolve))
  }

  await run('wine', 'wineboot')
  await run('winecfg', '-v', 'win10')
  // Without a screen of Wine's own, its programs still have windows, which nobody sees.
  await run('wine', 'reg', 'add', 'HKCU\\Software\\Wine\\Drivers', '/v', 'Graphics', '/d', 'null')
  const nodes = { windows: nodeFor('win-x64').program, here: nodeFor('linux-x64').program }
  writeFileSync(join(drive, 'edge.exe'), windowsProgram(nodes, folder, undefined, BROWSER))

  return {
    home: join(drive, 'users', userInfo().username),
    profile,
    pathOf: (file) => `C:${file.slice(drive.length).replaceAll('/', '\\')}`,
    run: (program, ...given) => run('wine', program, ...given),
    async remove() {
      await run('wineserver', '-k')
      browsers.close()
      rmSync(folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 })
    },
  }
}

/** Starts a real browser for each one that the app starts. What lies on drive C: lies in Wine's folder here. */
async function serveBrowsers(screen: string, drive: string, profile: string): Promise<Server> {
  const [here, there] = [`file://${drive}/`, 'file:///C:/']
  const server = createServer((line) => {
    line.on('error', () => {})
    let head = Buffer.alloc(0)
    line.on('data', function begin(chunk) {
      head = Buffer.concat([head, chunk])
      const end = head.indexOf('\n')
      if (end === -1) return
      line.off('data', begin)
      const given: string[] = JSON.parse(head.toString('utf8', 0, end))
      const flags = given.filter((flag) => !flag.startsWith('--user-data-dir='))
      const browser = spawn(
        findChromium() ?? '',
        [
          ...flags,
          `--user-data-dir=${profile}`,
          '--remote-debugging-port=0',
          // Wine's person may be root.
          '--no-sandbox',
          '--test-type',
        ],
        {
          env: { ...process.env, DISPLAY: screen },
          stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
        },
      )
      browser.on('exit', () => line.end())
      if (!flags.includes('--remote-debugging-pipe')) return
      connect(browser, line, head.subarray(end + 1))
    })
  })
  function connect(browser: ChildProcess, line: Socket, first: Buffer): void {
    const [, , , commands, answers] = browser.stdio
    if (!(commands instanceof Writable && answers instanceof Readable)) return
    for (const end of [commands, answers]) end.on('error', () => {})
    const swapped = (bytes: Buffer, from: string, to: string) =>
      Buffer.from(bytes.toString('latin1').replaceAll(from, to), 'latin1')
    commands.write(swapped(first, there, here))
    line.on('data', (bytes) => commands.write(swapped(bytes, there, here)))
    answers.on('data', (bytes) => line.write(swapped(bytes, here, there)))
    // It ends with its app.
    line.on('close', () => browser.kill())
  }
  await once(server.listen(0, '127.0.0.1'), 'listening')
  return server
}
