import { createServer, type Server } from 'node:net'

/**
 * Above the last port that browsers refuse, and below those that outgoing connections are given, or a browser's could
 * take one before its server listens.
 */
const FIRST = 10_100
const EACH = 20
const PROCESSES = 1000

let next = 0
let own: Promise<number> | undefined

/** A port for a server that is about to start. Test files run side by side, and each looks among its own. */
export async function unusedPort(): Promise<number> {
  own ??= claim()
  const first = await own
  for (let tried = 1; tried < EACH; tried++) {
    const port = first + 1 + (next++ % (EACH - 1))
    const probe = await listen(port)
    if (!probe) continue
    await new Promise((closed) => probe.close(closed))
    return port
  }
  throw new Error(`All ${EACH} ports of this process are taken.`)
}

/** The first of this process's ports. It is held until the process ends, and so keeps others from the rest. */
async function claim(): Promise<number> {
  for (let tried = 0; tried < PROCESSES; tried++) {
    const port = FIRST + ((process.pid + tried) % PROCESSES) * EACH
    const held = await listen(port)
    if (!held) continue
    held.unref()
    return port
  }
  throw new Error('Every port for tests is taken.')
}

function listen(port: number): Promise<Server | null> {
  return new Promise((resolve) => {
    const server = createServer().once('error', () => resolve(null))
    server.listen(port, () => resolve(server))
  })
}
