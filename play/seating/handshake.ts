import { sameSecret } from '../../ground/input/same-secret.ts'
import { MAX_FRAME_BYTES } from '../../protocol/relay/frames.ts'
import type { TableIo, TableSocket } from '../core.ts'

const RELAY_SECRET = process.env.QUORVELL_RELAY_SECRET ?? ''

/** A relay carries no longer message, with what it writes around it. */
export const MAX_BY_CODE = MAX_FRAME_BYTES - 256

/** Whether the relay opened this connection for somebody who was given the game's code. */
export function cameByCode(socket: Pick<TableSocket, 'handshake'>): boolean {
  return sameSecret(socket.handshake.auth.relay, RELAY_SECRET)
}

export function isByCode(io: TableIo, page: string | null): boolean {
  const socket = page === null ? undefined : io.sockets.sockets.get(page)
  return socket !== undefined && cameByCode(socket)
}
