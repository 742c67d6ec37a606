import { createSocket } from 'node:dgram'
import { networkInterfaces } from 'node:os'

/** A well-known public address. Nothing is ever sent there. */
const ANYWHERE = '1.1.1.1'

export interface ListeningInfo {
  port: number
  local: string | null
  /** The address players should use comes first. */
  lan: string[]
  lanPrimary: string | null
}

export function localAddresses(): { name: string; address: string }[] {
  return Object.entries(networkInterfaces()).flatMap(([name, addresses = []]) =>
    addresses
      .filter(({ family, internal }) => family === 'IPv4' && !internal)
      .map(({ address }) => ({ name, address })),
  )
}

/**
 * The address this machine would talk to the world from, which tells the home network from a VPN. Connecting a
 * datagram socket sends nothing, but makes the system choose.
 */
export function primaryAddress(): Promise<string | null> {
  return new Promise((resolve) => {
    const socket = createSocket('udp4')
    const answer = (address: string | null) => {
      socket.close()
      resolve(address)
    }
    socket.once('error', () => answer(null))
    // Not handed to `connect`, which would call it for an error too.
    socket.once('connect', () => {
      try {
        answer(socket.address().address)
      } catch {
        answer(null)
      }
    })
    socket.connect(53, ANYWHERE)
  })
}

export async function listeningInfo(port: number): Promise<ListeningInfo> {
  const primary = await primaryAddress()
  const url = (address: string) => `http://${address}:${port}`
  const addresses = localAddresses().map(({ address }) => address)
  const first = addresses.filter((address) => address === primary)
  const others = addresses.filter((address) => address !== primary)
  return {
    port,
    local: url('localhost'),
    lan: [...first, ...others].map(url),
    lanPrimary: first[0] ? url(first[0]) : null,
  }
}
