// A whole game server in a process of its own, with a data folder of its own, as a host would run it.
import { type ChildProcess, fork } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

export interface GameServer {
  port: number
  url: string
  data: string
  /** Everything it printed so far. */
  printed(): string
  child: ChildProcess
  /** Asks it to stop, and answers its exit code. */
  stop(): Promise<number | null>
  /** Ends it at once, as a crash would. */
  kill(): Promise<void>
}

export function freePort(): Promise<number> {
  return new Promise((resolve) => {
    const probe = createServer().listen(0, '127.0.0.1', () => {
      const address = probe.address()
      probe.close(() => resolve(typeof address === 'object' && address ? address.port : 0))
    })
  })
}

export async function startServer({
  env = {},
  data = mkdtempSync(join(tmpdir(), 'quorvell-')),
  port,
}: {
  env?: Record<string, string>
  data?: string
  port?: number
} = {}): Promise<GameServer> {
  const chosen = port ?? (await freePort())
  let printed = ''
  const child = fork('build/server/start.js', {
    env: {
      PATH: process.env.PATH,
      HOME: process.env.HOME,
      PORT: String(chosen),
      QUORVELL_DATA: data,
      QUORVELL_WATCH_PACKS: '0',
      ...env,
    },
    silent: true,
  })
  child.stdout?.on('data', (text) => {
    printed += text
  })
  child.stderr?.on('data', (text) => {
    printed += text
  })
  const ended = new Promise<number | null>((resolve) => child.once('exit', resolve))
  await new Promise<void>((resolve, reject) => {
    child.on('message', (message: { type?: string; message?: string }) => {
      if (message.type === 'listening') resolve()
      if (message.type === 'error') reject(new Error(message.message))
    })
    ended.then((code) => reject(new Error(`The server ended with ${code}:\n${printed}`)))
  })
  return {
    port: chosen,
    url: `http://127.0.0.1:${chosen}`,
    data,
    printed: () => printed,
    child,
    stop() {
      if (child.connected) child.send('shutdown')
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
