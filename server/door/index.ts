// Who comes to the door can't block it for the others, whatever they bring and however long they stay. These are the
// guards against floods, each with what it catches:
//
// server/door
//   request-turns     one address that asks without end
//   standstill        uploads and downloads in which nothing moves any more
//   bodies            uploads that would fill the memory together
//   table-door        connections to tables that are opened and left lying
//   page-line         messages to tables by the thousand, in thousands of pieces, or without an end
// play/connection
//   fair-queue        work that keeps others waiting: its turns are those of request-turns, page-line and connection
//   connection        presses without a pause, and more sent ahead than is done
//   backlog           pages that don't take in what they are sent
// ground/limits
//   rate-limiter      too much within seconds
//   by-address        strangers who ask too much of a host's computer, also within an hour
//   attempt-limiter   guesses at passwords and codes
//   outbursts         hundreds of messages in one go
//   turns             requests that come together, to pass a limit before it counts them
import type { Server } from 'node:http'
import { boundBodies } from './bodies.ts'
import { hearInTurns } from './request-turns.ts'
import { endWhatStandsStill } from './standstill.ts'

/** Called once every listener is there. */
export function keepFree(server: Server): void {
  hearInTurns(server)
  endWhatStandsStill(server)
  boundBodies(server)
}
