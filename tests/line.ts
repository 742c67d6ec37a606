// Somebody's way to a server on this machine, with all that an evening does to one: it stalls, it dies without a word,
// it is cut, and it can be as narrow as a home's way up.
import { createServer, connect as dial, type Socket } from 'node:net'
import { setTimeout as pause } from 'node:timers/promises'
import { unusedPort } from './unused-port.ts'

export interface Line {
  url: string
  /** Nothing passes, either way, and nothing is lost: it comes once the line goes on. New connections wait too. */
  hold(): void
  goOn(): void
  /** What is connected by now never hears of the other end again, not even that it is gone. New connections pass. */
  die(): void
  /** The same, but the server still hears who called. */
  deafen(): void
  /** Ends what is connected, so that both ends know. */
  cut(): void
  close(): void
}

/** So small that whoever is next in line can tell when it is their turn. */
const SLICE = 1500

/** `up`: how many bits a second pass towards the server; all that come when left out. */
export async function startLine(to: number, up = Number.POSITIVE_INFINITY): Promise<Line> {
  const callers = new Set<Socket>()
  const servers = new Set<Socket>()
  const ends = () => [...callers, ...servers]
  /** What they say reaches nobody any more. */
  const unheard = new WeakSet<Socket>()
  let isHeld = false

  function pass(from: Socket, other: Socket, side: Set<Socket>): void {
    side.add(from)
    if (isHeld) from.pause()
    from
      .on('error', () => {})
      .on('data', (bytes) => {
        if (!unheard.has(from)) other.write(bytes)
      })
      .on('close', () => {
        side.delete(from)
        if (!unheard.has(from)) other.end()
      })
  }
  const proxy = createServer((near) => {
    const far = dial(to, '127.0.0.1')
    pass(far, near, servers)
    if (up === Number.POSITIVE_INFINITY) return pass(near, far, callers)
    callers.add(near)
    near.on('error', () => {}).on('close', () => callers.delete(near))
    void squeeze(near, far, up / 8000)
  })
  const port = await unusedPort()
  await new Promise<void>((done) => proxy.listen(port, '127.0.0.1', done))
  const cut = () => {
    for (const end of ends()) end.destroy()
  }
  return {
    url: `http://127.0.0.1:${port}`,
    hold() {
      isHeld = true
      for (const end of ends()) end.pause()
    },
    goOn() {
      isHeld = false
      for (const end of ends()) end.resume()
    },
    die() {
      for (const end of ends()) unheard.add(end)
    },
    deafen() {
      for (const end of servers) unheard.add(end)
    },
    cut,
    close() {
      cut()
      proxy.close()
    },
  }
}

async function squeeze(near: Socket, far: Socket, bytesPerMs: number): Promise<void> {
  let free = performance.now()
  try {
    for await (const chunk of near) {
      for (let at = 0; at < chunk.length; at += SLICE) {
        const slice = chunk.subarray(at, at + SLICE)
        free = Math.max(free, performance.now()) + slice.length / bytesPerMs
        const early = free - performance.now()
        if (early > 1) await pause(early)
        far.write(slice)
      }
    }
    far.end()
  } catch {
    far.destroy()
  }
}
