import { createHash } from 'node:crypto'
import { mkdirSync, mkdtempSync, renameSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

vi.hoisted(() =>
  Object.assign(process.env, {
    QUORVELL_PLAY_HOST: 'play.quorvell.example',
    QUORVELL_SERVICE_DOMAIN: 'quorvell.example',
    QUORVELL_SHOP_HOST: 'shop.quorvell.example',
    QUORVELL_FORUM_HOSTS: 'forum.quorvell.example, community.quorvell.example',
    QUORVELL_ERROR_HOST: 'lost.quorvell.example',
    QUORVELL_SUPPORT_EMAIL: 'help@quorvell.example',
  }),
)

import { type Ask, asking } from '../../ground/http/fixtures/asking.ts'
import { text } from '../../ground/input/read.ts'
import { pack } from '../../ground/payload.ts'
import { mountSite } from './index.ts'

const PLAY = 'https://play.quorvell.example'
const MAC = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)'
const PHONE = 'Mozilla/5.0 (Linux; Android 14)'

let dir: string
let ask: Ask
beforeEach(async () => {
  dir = mkdtempSync(join(tmpdir(), 'downloads-'))
  ask = await asking((_routes, app) => {
    // A fetch can't say by which name it came.
    app.use(({ headers }, _response, next) => {
      headers.host = text(headers['x-host']) || headers.host
      next()
    })
    mountSite(app, { dir })
  })
})
afterEach(() => rmSync(dir, { recursive: true, force: true }))

/** Published at a minute of some day, by whoever publishes: whole, and with its name last. */
function publish(name: string, content: string | Uint8Array, minute = 1): string {
  const file = join(dir, name)
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(`${file}.part`, content)
  utimesSync(`${file}.part`, minute * 60, minute * 60)
  renameSync(`${file}.part`, file)
  return createHash('sha256').update(content).digest('hex')
}

const offered = async (query = '', agent = '') =>
  (await ask(`/api/version${query}`, undefined, { headers: { 'user-agent': agent } })).answer

test('an app is offered the newest installer for its system and the newest update, with their digests', async () => {
  expect(await ask('/api/version')).toMatchObject({ status: 200, answer: { latest: null } })

  const setup = publish('Quorvell-Setup-0.0.0.8.exe', 'setup')
  publish('Quorvell-Setup-1.2.exe', 'no version', 9)
  publish('Quorvell-Setup-1.2.3.4.5.exe', 'no version', 9)
  const host = { headers: { 'x-host': 'play.example:8080' } }
  const windows = {
    latest: '0.0.0.8',
    name: 'Quorvell-Setup-0.0.0.8.exe',
    bytes: 5,
    url: 'http://play.example:8080/download/Quorvell-Setup-0.0.0.8.exe',
    sha256: setup,
  }
  const alone = await ask('/api/version', undefined, host)
  expect(alone.answer).toEqual(windows)
  expect(alone.headers.get('cache-control')).toBe('no-store')

  const { bytes } = pack([], { version: '9.9.9', shell: '0.4.0' })
  const sha256 = publish('payloads/quorvell-0.4.80.payload', bytes)
  const payload = {
    version: '0.4.80',
    name: 'quorvell-0.4.80.payload',
    bytes: bytes.length,
    shell: '0.4.0',
    url: 'http://play.example:8080/download/payload/quorvell-0.4.80.payload',
    sha256,
  }
  const both = await ask('/api/version?platform=WIN32', undefined, host)
  expect(both.answer).toEqual({ ...windows, latest: '0.4.80', payload })
  const mac = await ask('/api/version?platform=darwin', undefined, host)
  expect(mac.answer).toEqual({ latest: '0.4.80', payload })

  publish('Quorvell-Setup-0.4.80.0.exe', 'newer', 2)
  expect(await offered()).toMatchObject({ latest: '0.4.80.0', bytes: 5 })
})

test('a file that was replaced a moment ago is what the next one hears of', async () => {
  const name = 'Quorvell-Setup-0.0.0.8.exe'
  const first = publish(name, 'first')
  expect(await offered()).toMatchObject({ sha256: first })
  // The same size and date: only the entry itself tells.
  const other = publish(name, 'other')
  expect(await offered()).toMatchObject({ sha256: other })

  publish('Quorvell-Setup-0.0.0.7.exe', 'taken back', 5)
  expect(await offered()).toMatchObject({ latest: '0.0.0.7' })
  expect((await ask('/download/Quorvell-Setup-0.0.0.7.exe')).answer).toBe('taken back')
  expect(await ask(`/download/${name}`)).toMatchObject({ status: 404, answer: 'No such download.' })
})

test('a damaged update is neither offered nor sent, and no older one in its place', async () => {
  const [old, bad] = ['quorvell-0.4.1.payload', 'quorvell-0.4.2.payload']
  const { bytes } = pack([{ path: 'a', bytes: Buffer.from('a') }])
  publish(`payloads/${old}`, bytes)
  expect(await offered()).toMatchObject({ payload: { shell: '0.0.0' } })
  const sent = await ask(`/download/payload/${old}`)
  expect(sent).toMatchObject({ status: 200 })
  expect(sent.headers.get('content-type')).toBe('application/octet-stream')

  publish(`payloads/${bad}`, bytes.subarray(0, -9), 2)
  expect(await offered()).toEqual({ latest: null })
  for (const name of [old, bad, '..%2F..%2Fpackage.json']) {
    expect(await ask(`/download/payload/${name}`)).toMatchObject({
      status: 404,
      answer: 'No such payload.',
    })
  }
})

test('the stable link leads to the installer that suits, or to the page that says what to do', async () => {
  const [exe, deb, tar] = [
    'Quorvell-Setup-1.0.0.exe',
    'Quorvell-1.0.0.deb',
    'Quorvell-1.0.0.tar.gz',
  ]
  const leadsTo = async (query: string, agent = '') => {
    const headers = { 'user-agent': agent }
    const { status, headers: answered } = await ask(query, undefined, { headers })
    expect(status).toBe(302)
    return answered.get('location')
  }
  expect(await leadsTo('/download/latest')).toBe('/download')
  for (const name of [exe, deb, tar]) publish(name, name)
  const cases: [query: string, agent: string, target: string][] = [
    ['', '', `/${exe}`],
    ['', 'curl/8', `/${exe}`],
    ['', 'Mozilla/5.0 (X11; Linux x86_64)', `/${deb}`],
    ['?platform=linux&format=tar', '', `/${tar}`],
    ['?platform=linux&format=appimage', '', `/${deb}`],
    ['?platform=linux&format=rpm', '', `/${deb}`],
    ['?platform=freebsd', 'Mozilla/5.0 (Windows NT 10.0)', `/${exe}`],
    ['?platform=darwin', 'Mozilla/5.0 (Windows NT 10.0)', ''],
    ['', MAC, ''],
    ['', PHONE, ''],
  ]
  for (const [query, agent, target] of cases) {
    expect(await leadsTo(`/download/latest${query}`, agent), query + agent).toBe(
      `/download${target}`,
    )
  }
  expect(await leadsTo('/download.php')).toBe(`/download/${exe}`)
  expect(await leadsTo('/get', MAC)).toBe('/download')
})

test.each([
  ['forum.quorvell.example', '/', '/community'],
  ['community.quorvell.example:443', '/?page=2', '/community?page=2'],
  ['forum.quorvell.example', '/looking-for-group', '/community/looking-for-group'],
  ['forum.quorvell.example', '/General', '/General'],
  ['forum.quorvell.example', '/t/abc123?a=1?b=2', '/community/t/abc123?a=1?b=2'],
  ['forum.quorvell.example', '/terms', '/terms'],
  ['forum.quorvell.example', '/community.js', null],
  ['forum.quorvell.example', '/api/community', null],
  ['forum.quorvell.example', '//evil.example', null],
  ['forum.quorvell.example', '/%5Cevil.example', '/%5Cevil.example'],
  ['SHOP.quorvell.example', '/', '/shop'],
  ['shop.quorvell.example', '/anything', '/anything'],
  ['quorvell.example', '/api/version?x=1', '/api/version?x=1'],
  ['www.quorvell.example', '/', '/'],
  ['quorvell.example', '//evil.example', null],
  ['play.quorvell.example', '/', null],
  ['den.local', '/', null],
])('%s%s leads to %s', async (host, path, target) => {
  const { status, headers } = await ask(path, undefined, { headers: { 'x-host': host } })
  expect([status === 301, headers.get('location')]).toEqual(
    target === null ? [false, null] : [true, PLAY + target],
  )
  const posted = await ask(path, {}, { headers: { 'x-host': host } })
  expect(posted.status).toBe(404)
})

test('one name shows that nothing is there, whatever is asked of it', async () => {
  const headers = { 'x-host': 'lost.quorvell.example' }
  for (const path of ['/', '/download', '/robots.txt']) {
    const { status, answer } = await ask(path, undefined, { headers })
    expect([status, answer]).toEqual([404, expect.stringContaining('That page isn’t here')])
  }
  expect(await ask('/api/version', {}, { headers })).toMatchObject({
    status: 404,
    answer: { error: 'Not found.' },
  })
})

test('crawlers find the pages, and whoever finds a hole finds us', async () => {
  const robots = String((await ask('/robots.txt')).answer)
  expect(robots).toContain('\nDisallow: /g/\n')
  expect(robots.endsWith(`\n\nSitemap: ${PLAY}/sitemap.xml\n`)).toBe(true)

  const sitemap = String((await ask('/sitemap.xml')).answer)
  const pages = Array.from(sitemap.matchAll(/<loc>(.*)<\/loc>/g), ([, page]) => page)
  expect(pages).toHaveLength(19)
  expect(pages).toContain(`${PLAY}/community/shop-requests`)

  const about = String((await ask('/security.txt')).answer)
  expect(about).toMatch(/^Contact: mailto:help@quorvell\.example\n/)
  const expires = Date.parse(/^Expires: (.*)$/m.exec(about)?.[1] ?? '')
  expect(Math.round((expires - Date.now()) / 86_400_000)).toBe(365)
})
