import { afterAll, beforeAll, expect, test } from 'vitest'
import { fakeService, type Service } from './fixtures/service.ts'
import { checkForUpdate } from './offer.ts'

let service: Service
beforeAll(async () => {
  service = await fakeService()
})
afterAll(() => void service.stop())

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
