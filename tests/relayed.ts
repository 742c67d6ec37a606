// A public service with one member, and the game that she shares from a server of her own.
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { RelayState } from '../desktop/bridge-contract.ts'
import { type RelayHost, startRelayHost } from '../desktop/relay/host.ts'
import { tokenHash } from '../ground/secrets/tokens.ts'
import { hashPassword } from '../service/accounts/passwords/hash.ts'
import { type GameServer, startServer } from './game-server.ts'

export const PASSWORD = 'nine lanterns under the bridge'
/** By which the game knows whoever was given its code. */
const RELAY_SECRET = 'a secret of the app'

export interface Service extends GameServer {
  /** By which it knows the member. */
  cookie: string
}

interface More {
  env?: Record<string, string>
  /** What else is known of her. */
  member?: object
  /** Who else has an account. */
  others?: { id: string; username: string; tier?: string; emailVerified?: boolean }[]
  /** Puts files beside the accounts, before the server reads them. */
  prepare?(dir: string): void
}

/** `node`: what is run, as for any server. */
export async function startService(
  node?: string[],
  { env = {}, member = {}, others = [], prepare = () => {} }: More = {},
): Promise<Service> {
  const data = mkdtempSync(join(tmpdir(), 'service-'))
  const dir = join(data, 'accounts')
  mkdirSync(dir)
  const device = { id: tokenHash('her-app'), label: 'Her app', firstSeen: 0, lastSeen: 0 }
  const passwordHash = await hashPassword(PASSWORD, '')
  const accounts = [{ id: 'ada', username: 'Ada', ...member }, ...others].map((person) => ({
    email: `${person.id}@example.org`,
    passwordHash,
    devices: [device],
    tier: 'ultimate',
    emailVerified: true,
    ...person,
  }))
  prepare(dir)
  writeFileSync(join(dir, 'accounts.json'), JSON.stringify({ version: 1, accounts }))
  const server = await startServer({
    data,
    ...(node && { node }),
    env: { QUORVELL_ACCOUNTS: 'on', QUORVELL_ACCOUNTS_DIR: dir, QUORVELL_PWNED: '0', ...env },
  })
  return { ...server, cookie: await signIn(server.url, 'ada') }
}

/** Answers the cookie of one of its members. */
export async function signIn(service: string, id: string): Promise<string> {
  const response = await fetch(`${service}/api/auth/login`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Cookie: 'qv_device=her-app' },
    body: JSON.stringify({ login: `${id}@example.org`, password: PASSWORD }),
  })
  const cookies = response.headers.getSetCookie().map((cookie) => cookie.split(';')[0])
  const cookie = cookies.find((each) => each?.startsWith('qv_session='))
  if (!cookie) throw new Error(`${id} couldn’t sign in: ${await response.text()}`)
  return cookie
}

export const startHome = (options: Parameters<typeof startServer>[0] = {}) =>
  startServer({ ...options, env: { QUORVELL_RELAY_SECRET: RELAY_SECRET, ...options.env } })

export interface SharedGame extends RelayHost {
  states: RelayState[]
  /** The code of the newest line. */
  open(after?: string | null): Promise<string>
}

export function share(service: Pick<Service, 'url' | 'cookie'>, home: string): SharedGame {
  const states: RelayState[] = []
  const host = startRelayHost({
    service: service.url,
    local: home,
    cookie: service.cookie,
    relaySecret: RELAY_SECRET,
    onState: (state) => states.push(state),
  })
  return Object.assign(host, {
    states,
    async open(after: string | null = null) {
      const giveUp = Date.now() + 20_000
      while (host.code === null || host.code === after) {
        if (Date.now() > giveUp) throw new Error(`Not shared: ${JSON.stringify(states.at(-1))}`)
        await new Promise((resolve) => setTimeout(resolve, 20))
      }
      return host.code
    },
  })
}
