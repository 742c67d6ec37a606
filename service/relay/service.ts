// The side of the relay that the public service runs: hosts dial in, and players arrive with a join code. No
// host dials in yet, so nobody has a code, and a page that brings one is told so.
import type { RelayDoor } from '../../play/core.ts'

export interface Relay extends RelayDoor {
  stats(): { hosts: number; players: number }
  fetchAsset(code: string, path: string): Promise<{ type?: string; body?: string } | null>
  close(): void
}

export function mountRelay(): Relay {
  return {
    adoptPlayer(socket) {
      const { auth, query } = socket.handshake
      const code = auth.code ?? query.code
      if (typeof code !== 'string' || code === '') return false
      socket.emit('relay:down', { why: 'That game isn’t open.' })
      socket.disconnect()
      return true
    },
    stats: () => ({ hosts: 0, players: 0 }),
    fetchAsset: async () => null,
    close() {},
  }
}
