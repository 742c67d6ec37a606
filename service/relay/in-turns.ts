import type { WebSocket } from 'ws'
import type { Milliseconds } from '../../protocol/basics.ts'

const TURN: Milliseconds = 5

/** Takes in what one host sends. Whoever says a lot is heard a little at a time, and everybody else in between. */
export function inTurns(ws: WebSocket, take: (message: Buffer) => void): void {
  let spent = 0
  ws.on('message', (message) => {
    const start = performance.now()
    if (Buffer.isBuffer(message)) take(message)
    spent += performance.now() - start
    if (spent < TURN) return
    spent = 0
    ws.pause()
    setImmediate(() => ws.resume())
  })
}
