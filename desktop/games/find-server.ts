// Which game servers answer, and where there is room for another one.
import { createServer } from 'node:net'
import { callHolder, lockFor } from '../../ground/folder-lock.ts'
import { number, record, type Untrusted } from '../../ground/input/read.ts'
import type { Milliseconds } from '../../protocol/index.ts'

const PORTS = 40
const NEAR_MS: Milliseconds = 1500

/** What a server says of itself, if it is one of this program. */
export async function askStatus(origin: string, patience: Milliseconds): Promise<Untrusted | null> {
  try {
    const signal = AbortSignal.timeout(patience)
    const response = await fetch(`${origin}/api/status`, { signal })
    const status = record(await response.json())
    return status.app === 'quorvell' ? status : null
  } catch {
    return null
  }
}

/** On this computer, whoever started it. */
export function findRunningServer(port: number): Promise<Untrusted | null> {
  return askStatus(`http://127.0.0.1:${port}`, NEAR_MS)
}

/** The port of the server that has this folder's games open, such as one that a crashed app has left. */
export async function serverOf(dataFolder: string): Promise<number | null> {
  return number(await callHolder(lockFor(dataFolder, 'games'), 'show', NEAR_MS))
}

/** The first one that nobody listens on; when all are taken, the one that was asked for. */
export async function freePort(start: number): Promise<number> {
  for (let port = start; port < start + PORTS; port++) {
    // Of a number that is no port the game server itself will say so.
    if (await isFree(port).catch(() => false)) return port
  }
  return start
}

function isFree(port: number): Promise<boolean> {
  return new Promise((resolve) => {
    const probe = createServer().once('error', () => resolve(false))
    // As the game server will.
    probe.listen(port, '0.0.0.0', () => probe.close(() => resolve(true)))
  })
}
