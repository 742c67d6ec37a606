// Plays at a table of their own while somebody else makes trouble, and tells how long the server left them waiting.
// A process of its own, so that nobody but the server can make them wait.
import { connect } from './player.ts'

/** Between two steps of a token that is dragged. */
const PAUSE_MS = 2

const [url = '', roomId = '', token = '', tokenId = ''] = process.argv.slice(2)
const page = connect(url)
await page.emitWithAck('join', { name: 'Bystander', roomId, token })
let longest = 0
process.on('message', () => {
  process.send?.(longest)
  longest = 0
})
process.send?.('seated')
for (let step = 0; page.connected; step++) {
  const asked = performance.now()
  await page.emitWithAck('map:token:move', { id: tokenId, x: (step % 100) / 100, y: 0.5 })
  longest = Math.max(longest, performance.now() - asked)
  await new Promise((next) => setTimeout(next, PAUSE_MS))
}
