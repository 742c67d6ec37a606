import { createServer } from 'node:net'

/**
 * Above the last port that browsers refuse, and below those that outgoing connections are given, or a browser's could
 * take one before its server listens.
 */
const FIRST = 10_100
const EACH = 20
const PROCESSES = 1000

let next = 0

/** A port for a server that is about to start. Test files run side by side, and each looks among its own. */
export async function unusedPort(): Promise<number> {
  for (let tried = 0; tried < EACH; tried++) {
    const port = FIRST + (process.pid % PROCESSES) * EACH + (next++ % EACH)
    if (await isFree(port)) return port
  }
  throw new Error(`All ${EACH} ports of this process are taken.`)
}

function isFree(port: number): Promise<boolean> {
  return new Promise((resolve) => {
    const probe = createServer().once('error', () => resolve(false))
    probe.listen(port, () => probe.close(() => resolve(true)))
  })
}
