import { sameSecret } from '../../ground/input/same-secret.ts'
import type { TableSocket } from '../core.ts'

const RELAY_SECRET = process.env.QUORVELL_RELAY_SECRET ?? ''

/** Whether the relay opened this connection for somebody who was given the game's code. */
export function cameByCode(socket: Pick<TableSocket, 'handshake'>): boolean {
  return sameSecret(socket.handshake.auth.relay, RELAY_SECRET)
}
