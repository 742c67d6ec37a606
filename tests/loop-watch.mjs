// Loaded ahead of a server, so that a benchmark can ask how it feels: how late its event loop comes to things, and
// how much memory it takes.
import { monitorEventLoopDelay } from 'node:perf_hooks'

const delay = monitorEventLoopDelay({ resolution: 1 })
delay.enable()
process.on('message', (message) => {
  if (message !== 'how late?') return
  globalThis.gc?.()
  const { rss, heapUsed, external } = process.memoryUsage()
  const [late, longest] = [delay.percentile(99) / 1e6, delay.max / 1e6]
  process.send({ type: 'late', late, longest, rss, held: heapUsed + external })
  delay.reset()
})
