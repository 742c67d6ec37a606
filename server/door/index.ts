// Who comes to the door can't block it for the others, whatever they bring and however long they stay.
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
