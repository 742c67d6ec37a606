// Somebody at another computer, for benchmarks: what they send and read takes none of this process's time.
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { Worker } from 'node:worker_threads'

const ROUNDS = 12

interface Answered {
  status: number
  length: number
  /** Its first signs. */
  start: string
  /** The longest time for which every table of this process stood still meanwhile. */
  pause: number
}

const ASKING = `
const { parentPort } = require('node:worker_threads')
parentPort.on('message', async ({ url, options }) => {
  const response = await fetch(url, options)
  const text = await response.text()
  const { status } = response
  parentPort.postMessage({ status, length: text.length, start: text.slice(0, 1000) })
})`

export function startVisitor() {
  const thread = new Worker(ASKING, { eval: true })

  async function ask(
    url: string,
    options: { method?: string; body?: string; headers?: object } = {},
  ): Promise<Answered> {
    const answered = new Promise<Omit<Answered, 'pause'>>((done) => thread.once('message', done))
    thread.postMessage({ url, options })
    const delay = monitorEventLoopDelay({ resolution: 1 })
    delay.enable()
    const answer = await answered
    delay.disable()
    return { ...answer, pause: delay.max / 1e6 }
  }

  /** The longest wait of several rounds, and the longest pause. A first one warms up, unless it is to count. */
  async function longest(
    url: string,
    payload?: (round: number) => object,
    { cold = false } = {},
  ): Promise<{ wait: number; pause: number }> {
    const found = { wait: 0, pause: 0 }
    for (let round = 0; round <= ROUNDS; round++) {
      const headers = { 'Content-Type': 'application/json' }
      const body = payload && JSON.stringify(payload(round))
      const start = performance.now()
      const { status, pause } = await ask(url, body ? { method: 'POST', headers, body } : {})
      const wait = performance.now() - start
      if (status !== 200) throw new Error(`${url} was answered with ${status}.`)
      if (round === 0 && !cold) continue
      found.wait = Math.max(found.wait, wait)
      found.pause = Math.max(found.pause, pause)
    }
    return found
  }

  return { ask, longest, leave: () => thread.terminate() }
}
