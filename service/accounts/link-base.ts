// Where the links in mails lead. Whoever sends a request also writes its Host header, so a service that knows its own
// name never asks for it. A server at home has none, and its players may know it by several addresses.
import { BlockList, isIP } from 'node:net'
import { env } from 'node:process'
import type { Request } from 'express'
import { hostName, PLAY_HOST, SERVICE_DOMAIN } from '../../ground/hosts/hosts.ts'

const HOME = new BlockList()
for (const [network, bits] of [
  ['127.0.0.0', 8],
  ['10.0.0.0', 8],
  ['172.16.0.0', 12],
  ['192.168.0.0', 16],
  ['169.254.0.0', 16],
] as const) {
  HOME.addSubnet(network, bits)
}
HOME.addAddress('::1', 'ipv6')
HOME.addSubnet('fc00::', 7, 'ipv6')
HOME.addSubnet('fe80::', 10, 'ipv6')

/** `printed` is the address that the server tells players at its start. */
export function linkBase(
  { headers, secure }: Pick<Request, 'headers' | 'secure'>,
  printed: () => string | null,
): string {
  const open = env.QUORVELL_PUBLIC_URL?.trim().replace(/\/+$/, '')
  if (open) return open
  const own = PLAY_HOST ?? SERVICE_DOMAIN
  if (own) return `https://${own}`
  const { host = '' } = headers
  return isAtHome(host) ? `${secure ? 'https' : 'http'}://${host}` : (printed() ?? '')
}

/** A name or an address that only the same network knows. */
function isAtHome(host: string): boolean {
  const name = hostName(host).replace(/^\[(.*)\]$/, '$1')
  const kind = isIP(name)
  if (kind) return HOME.check(name, kind === 6 ? 'ipv6' : 'ipv4')
  return /^[a-z0-9-]+(?:\.local)?$/.test(name)
}
