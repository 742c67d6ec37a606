import { afterEach, expect, test, vi } from 'vitest'
import { linkBase } from './link-base.ts'

const hosts = vi.hoisted((): Record<'PLAY_HOST' | 'SERVICE_DOMAIN', string | null> => {
  return { PLAY_HOST: null, SERVICE_DOMAIN: null }
})
vi.mock('../../ground/hosts/hosts.ts', async (original) => ({
  ...(await original<object>()),
  get PLAY_HOST() {
    return hosts.PLAY_HOST
  },
  get SERVICE_DOMAIN() {
    return hosts.SERVICE_DOMAIN
  },
}))
afterEach(() => {
  vi.unstubAllEnvs()
  Object.assign(hosts, { PLAY_HOST: null, SERVICE_DOMAIN: null })
})

const PRINTED = 'http://192.168.1.5:31337'

test.each([
  ['localhost:31337', 'http://localhost:31337'],
  ['192.168.1.5', 'http://192.168.1.5'],
  ['[fd00::5]:8080', 'http://[fd00::5]:8080'],
  ['den.local', 'http://den.local'],
  ['evil.example', PRINTED],
  ['8.8.8.8', PRINTED],
  ['localhost@evil.example', PRINTED],
  ['localhost/evil.example/', PRINTED],
  [undefined, PRINTED],
])('a link that was asked for at %s leads home, or to the service', (host, home) => {
  const base = () => linkBase({ headers: { host }, secure: false }, () => PRINTED)
  expect(base()).toBe(home)
  hosts.SERVICE_DOMAIN = 'quorvell.example'
  expect(base()).toBe('https://quorvell.example')
  hosts.PLAY_HOST = 'play.quorvell.example'
  expect(base()).toBe('https://play.quorvell.example')
  vi.stubEnv('QUORVELL_PUBLIC_URL', 'https://table.example//')
  expect(base()).toBe('https://table.example')
})
