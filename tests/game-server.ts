// A whole game server in a process of its own, with a data folder of its own, as a host would run it.
import { type ChildProcess, spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { editorKey } from '../ground/packs/editor-key.ts'
import { EDITOR_KEY_HEADER } from '../protocol/index.ts'
import { unusedPort } from './unused-port.ts'

interface Options {
  env?: Record<string, string>
  data?: string
  port?: number
  /** Without one, nobody but a person reads what it says. */
  channel?: boolean
  /** What is run; the server itself when left out. */
  node?: string[]
}

/** A server that was started, and may not get far. */
export interface Launched {
  port: number
  url: string
  data: string
  /** Everything it printed so far. */
  printed(): string
  /** What it told the program that started it. */
  messages: Record<string, unknown>[]
  child: ChildProcess
  /** Its exit code, once it has ended. */
  ended: Promise<number | null>
}

export interface GameServer extends Launched {
  /** What whoever changes game systems sends along. */
  mayEdit: Record<string, string>
  /** Asks it to stop, and answers its exit code. */
  stop(): Promise<number | null>
  /** Ends it at once, as a crash would. */
  kill(): Promise<void>
}

export async function launch({
  env = {},
  data = mkdtempSync(join(tmpdir(), 'quorvell-')),
  port,
  channel = true,
  node = ['build/server/start.js'],
}: Options = {}): Promise<Launched> {
  const chosen = port ?? (await unusedPort())
  let printed = ''
  const messages: Launched['messages'] = []
  const child = spawn(process.execPath, node, {
    env: {
      PATH: process.env.PATH,
      HOME: process.env.HOME,
      PORT: String(chosen),
      QUORVELL_DATA: data,
      QUORVELL_WATCH_PACKS: '0',
      ...env,
    },
    stdio: ['ignore', 'pipe', 'pipe', ...(channel ? (['ipc'] as const) : [])],
  })
  for (const stream of [child.stdout, child.stderr]) {
    stream?.on('data', (text) => {
      printed += text
    })
  }
  child.on('message', (message: Record<string, unknown>) => messages.push(message))
  return {
    port: chosen,
    url: `http://127.0.0.1:${chosen}`,
    data,
    printed: () => printed,
    messages,
    child,
    ended: new Promise((resolve) => child.once('close', resolve)),
  }
}

export async function startServer(options: Options = {}): Promise<GameServer> {
  const server = await launch(options)
  const { child, ended, printed } = server
  await new Promise<void>((resolve, reject) => {
    child.stdout?.on('data', () => {
      if (printed().includes('On this machine:')) resolve()
    })
    ended.then((code) => reject(new Error(`The server ended with ${code}:\n${printed()}`)))
  })
  return {
    ...server,
    mayEdit: { [EDITOR_KEY_HEADER]: editorKey(server.data) },
    stop() {
      if (child.connected) child.send('shutdown')
      else child.kill('SIGTERM')
      return ended
    },
    async kill() {
      child.kill('SIGKILL')
      await ended
    },
  }
}

export function removeData(server: Pick<GameServer, 'data'>): void {
  rmSync(server.data, { recursive: true, force: true })
}
