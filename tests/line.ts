// Somebody's way to a server on this machine: it can be cut, and it can be as narrow as a home's way up.
import { createServer, connect as dial, type Socket } from 'node:net'
import { setTimeout as pause } from 'node:timers/promises'
import { unusedPort } from './unused-port.ts'

export interface Line {
  url: string
  cut(): void
  close(): void
}

/** So small that whoever is next in line can tell when it is their turn. */
const SLICE = 1500

/** `up`: how many bits a second pass towards the server; all that come when left out. */
export async function startLine(to: number, up = Number.POSITIVE_INFINITY): Promise<Line> {
  const ends = new Set<Socket>()
  const proxy = createServer((near) => {
    const far = dial(to, '127.0.0.1')
    for (const end of [near, far]) {
      ends.add(end)
      end.on('error', () => {}).on('close', () => ends.delete(end))
    }
    far.pipe(near)
    if (up === Number.POSITIVE_INFINITY) near.pipe(far)
    else void squeeze(near, far, up / 8000)
  })
  const port = await unusedPort()
  await new Promise<void>((done) => proxy.listen(port, '127.0.0.1', done))
  const cut = () => {
    for (const end of ends) end.destroy()
  }
  return {
    url: `http://127.0.0.1:${port}`,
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
