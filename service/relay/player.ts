// One relayed player's page: what its game sends it, and the answers that it waits for.
import { endOutbursts } from '../../ground/limits/outbursts.ts'
import type { TableSocket } from '../../play/core.ts'
import type { Milliseconds } from '../../protocol/basics.ts'
import { giveUpAfter, type Line } from './line.ts'

const ANSWER_WITHIN: Milliseconds = 60_000
/** More than any page asks at once. */
const MOST_QUESTIONS = 1000
/** Of what a page hasn't taken in yet, in bytes. One that is cut off comes back by itself, and sees how things are. */
const MOST_BEHIND = 4 * 1024 * 1024

/** Shorter ones could be guessed. */
const SHORTEST_ID = 16

export type Answer = (...values: unknown[]) => void

export type Player = ReturnType<typeof makePlayer>

export function makePlayer(socket: TableSocket, line: Line) {
  const relayAcks = new Map<number, Answer>()
  let lastKey = 0
  let behind = 0
  // Tables hear their own pages in turns. What is said here passes at once, and another table would wait for it.
  endOutbursts(socket.conn)
  socket.conn.on('flush', () => {
    behind = 0
  })

  const { page } = socket.handshake.auth
  return {
    /** What only this page knows; null for an older one. */
    page: typeof page === 'string' && page.length >= SHORTEST_ID ? page : null,

    /** The page sits here over a newer line. */
    giveWay(): void {
      socket.emit('replaced')
      socket.disconnect(true)
    },

    /** The page tries again by itself only where the same code still leads somewhere. */
    letGo: (why: string, stillOpen: boolean) => turnAway(socket, why, stillOpen),

    /** What its game sends; `size` in bytes. */
    say(event: string, args: unknown[], size: number): void {
      behind += size
      if (behind > MOST_BEHIND) socket.conn.close(true)
      else Reflect.apply(socket.emit, socket, [event, ...args])
    },

    /** The key under which the answer will come; null when too many are still to come. */
    ask(answer: Answer): number | null {
      if (relayAcks.size >= MOST_QUESTIONS) return null
      const key = ++lastKey
      relayAcks.set(key, answer)
      giveUpAfter(line, ANSWER_WITHIN, () => relayAcks.delete(key))
      return key
    },

    forget: (key: number) => void relayAcks.delete(key),

    /** Only the first answer under a key counts. */
    answer(key: number, values: unknown[]): void {
      const answer = relayAcks.get(key)
      relayAcks.delete(key)
      answer?.(...values)
    },
  }
}

export function turnAway(socket: TableSocket, why: string, stillOpen = false): void {
  socket.emit('relay:down', stillOpen ? { why, stillOpen } : { why })
  socket.disconnect(true)
}
