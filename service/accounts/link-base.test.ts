import { afterEach, expect, test, vi } from 'vitest'
import { linkBase } from './link-base.ts'

const hosts = vi.hoisted(() => ({ SERVICE_DOMAIN: 'quorvell.example', PLAY_HOST: '' }))
vi.mock('../../ground/hosts/hosts.ts', async (original) => ({
  ...(await original<object>()),
  get PLAY_HOST() {
    return hosts.PLAY_HOST
  },
  isServiceHost: (host: string) => host.toLowerCase().includes(hosts.SERVICE_DOMAIN),
}))
afterEach(() => vi.unstubAllEnvs())

const PLAY = 'https://play.quorvell.example'
const PRINTED = 'http://192.168.1.5:31337'

test.each([
  ['localhost:31337', 'http://localhost:31337', 'http://localhost:31337'],
  ['192.168.1.5', 'http://192.168.1.5', 'http://192.168.1.5'],
  ['[fd00::5]:8080', 'http://[fd00::5]:8080', 'http://[fd00::5]:8080'],
  ['den.local', 'http://den.local', 'http://den.local'],
  ['FORUM.Quorvell.example:443', PLAY, PRINTED],
  ['evil.example', PLAY, PRINTED],
  ['8.8.8.8', PLAY, PRINTED],
  ['localhost@evil.example', PLAY, PRINTED],
  ['localhost/evil.example/', PLAY, PRINTED],
  [undefined, PLAY, PRINTED],
])('a link that was asked for at %s leads to the service, or home', (host, service, home) => {
  const base = () => linkBase({ headers: { host }, secure: false }, () => PRINTED)
  hosts.PLAY_HOST = 'play.quorvell.example'
  expect(base()).toBe(service)
  hosts.PLAY_HOST = ''
  expect(base()).toBe(home)
  vi.stubEnv('QUORVELL_PUBLIC_URL', 'https://table.example//')
  expect(base()).toBe('https://table.example')
})
