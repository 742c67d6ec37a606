import { mkdtempSync, readdirSync, readFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, dirname, join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { sha256 } from '../ground/payload.ts'
import { fakeService, type Service } from './fixtures/service.ts'
import { canJoin, checkForUpdate, download, downloadUpdate } from './update.ts'

let service: Service
beforeAll(async () => {
  service = await fakeService()
  // A temporary folder of its own: what lies there is counted.
  vi.stubEnv('TMPDIR', mkdtempSync(join(tmpdir(), 'downloads-')))
})
afterAll(() => {
  service.stop()
  vi.unstubAllEnvs()
})

const installer = { name: 'Quorvell-1.0.0.deb', url: 'http://a/i', bytes: 5e7, sha256: 'i' }
const file = { name: 'quorvell-0.5.0.payload', url: 'http://a/p', bytes: 1e6, sha256: 'p' }
const payload = { ...file, version: '0.5.0', shell: '0.4.0' }

test.each([
  ['nothing published', { latest: null }, { available: false, current: '0.4.0' }],
  [
    'a payload that this app can take',
    { latest: '0.5.0', ...installer, payload },
    { available: true, latest: '0.5.0', kind: 'payload', needsShell: null, ...file },
  ],
  [
    'a payload for a newer installed program',
    { latest: '0.5.0', ...installer, payload: { ...payload, shell: '0.4.1' } },
    { available: true, latest: '0.5.0', kind: 'installer', needsShell: '0.4.1', ...installer },
  ],
  [
    'a newer installer beside a payload that runs already',
    { latest: '0.6.0', ...installer, payload: { ...payload, version: '0.4.0' } },
    { available: true, latest: '0.6.0', kind: 'installer', needsShell: null, ...installer },
  ],
  [
    'a newer installer beside a new payload',
    { latest: '0.6.0', ...installer, payload },
    { available: true, latest: '0.5.0', kind: 'payload', ...file },
  ],
  ['what runs already', { latest: '0.4.0', ...installer }, { available: false, latest: '0.4.0' }],
])('an answer with %s', async (_, answer, offer) => {
  service.answerVersion(answer)
  const checked = await checkForUpdate(service.origin, '0.4.0')
  expect(checked).toMatchObject({ checked: true, current: '0.4.0', ...offer })
  expect(checked).not.toHaveProperty('failedBefore')
  expect(service.asked.at(-1)).toMatch(
    /^\/api\/version\?platform=\w+(&format=(deb|tar|appimage))?$/,
  )
})

test('a version that failed here says so, and isn’t installed without a click', async () => {
  service.answerVersion({ latest: '0.5.0', payload })
  const offer = await checkForUpdate(service.origin, '0.4.0', { bad: ['0.5.0'] })
  expect(offer).toMatchObject({ available: true, failedBefore: true })
})

test.each([[500], [Buffer.from('<html>')]])('no answer is no error: %s', async (content) => {
  service.put('/api/version', content)
  const offline = { checked: false, available: false, current: '0.4.0' }
  expect(await checkForUpdate(service.origin, '0.4.0')).toEqual(offline)
  expect(await checkForUpdate('http://127.0.0.1:9', '0.4.0')).toEqual(offline)
})

test('an installer lands in a folder of its own, whatever its name tries', async () => {
  const bytes = Buffer.alloc(300_000, 'dice')
  const offer = service.offer(bytes, '0.5.0')
  const reported: number[] = []
  for (const [name, saved] of [
    ['..\\..\\x.exe', 'x.exe'],
    ['/etc/x.deb', 'x.deb'],
    ['..', 'Quorvell-Setup.exe'],
  ] as const) {
    const fetched = await downloadUpdate({ ...offer, name }, (percent) => reported.push(percent))
    if (!fetched.ok) throw new Error(fetched.error)
    expect(basename(fetched.file)).toBe(saved)
    expect(dirname(dirname(fetched.file))).toBe(tmpdir())
    expect(readFileSync(fetched.file).equals(bytes)).toBe(true)
  }
  expect(reported.at(-1)).toBe(100)
  expect(reported.every((percent) => Number.isInteger(percent) && percent <= 100)).toBe(true)
})

test('what fails leaves no file, and says why', async () => {
  const before = readdirSync(tmpdir())
  const offer = service.offer(Buffer.from('x'), '0.5.0')
  const error = async (changed: object) => {
    const answer = await downloadUpdate({ ...offer, ...changed })
    return answer.ok ? '' : answer.error
  }
  expect(await error({ sha256: 'other' })).toMatch(/^The download didn’t match/)
  expect(await error({ url: `${service.origin}/gone` })).toBe('The download failed (404).')
  expect(await error({ url: 'http://127.0.0.1:9/' })).toMatch(/^The download didn’t finish \(/)
  expect(await error({ url: '' })).toBe('Nothing to download.')
  expect(readdirSync(tmpdir())).toEqual(before)
})

test('progress is told only where the size is known', async () => {
  const reported: number[] = []
  const bytes = Buffer.from('x')
  service.put('/a.unmeasured', bytes)
  const url = `${service.origin}/a.unmeasured`
  const offer = { ...service.offer(bytes, '0.5.0'), url, sha256: sha256(bytes) }
  expect(await download(offer, (percent) => reported.push(percent))).toEqual({ ok: true, bytes })
  expect(reported).toEqual([])
  await download({ ...offer, bytes: 2 }, (percent) => reported.push(percent))
  expect(reported).toEqual([50])
})

test.each([
  ['0.4.80', '0.4.2', null],
  ['0.4.80', null, null],
  [
    '0.4.80',
    '0.5.0',
    'That game is running Quorvell 0.5.0 and you have 0.4.80. Update to join it.',
  ],
  [
    '0.5.0',
    '0.4.9',
    'That game is running Quorvell 0.4.9, older than your 0.5.0. Ask whoever is hosting to update.',
  ],
])('%s at a table of %s', (ours, theirs, error) => {
  expect(canJoin(ours, theirs)).toEqual(error ? { ok: false, ours, theirs, error } : { ok: true })
})
