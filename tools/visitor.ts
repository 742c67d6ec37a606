// Somebody at another computer, for benchmarks: what they send and read takes none of this process's time.
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { Worker } from 'node:worker_threads'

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
  return {
    async ask(url: string, options: { method?: string; body?: string; headers?: object } = {}) {
      const answered = new Promise<Omit<Answered, 'pause'>>((done) => thread.once('message', done))
      thread.postMessage({ url, options })
      const delay = monitorEventLoopDelay({ resolution: 1 })
      delay.enable()
      const answer = await answered
      delay.disable()
      return { ...answer, pause: delay.max / 1e6 }
    },
    leave: () => thread.terminate(),
  }
}
