import { mkdirSync, mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { MAX_UNPACKED, pack } from '../../ground/payload.ts'
import type { UpdateOffer } from '../bridge-contract.ts'
import { applyPayload, keepOnly } from './apply-payload.ts'
import { throwAwayKey } from './fixtures/keys.ts'
import { fakeService, type Service } from './fixtures/service.ts'
import { sign } from './signing.ts'
import type { VersionRecord } from './version-record.ts'

const ours = throwAwayKey()
let service: Service
beforeAll(async () => {
  service = await fakeService()
})
afterAll(() => service.stop())

let home: string
let versions: string
let state: VersionRecord
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'updated-'))
  versions = join(home, 'versions')
  mkdirSync(join(home, 'tables'))
  writeFileSync(join(home, 'tables', 'campaign.json'), '{}')
  state = { current: null, trying: null, bad: ['0.5.0', '0.4.9'] }
})

const payload = (version: string, key = ours.privateKey) =>
  pack([{ path: 'desktop/main.js', bytes: Buffer.from(version) }], {
    version,
    sign: (header) => sign(header, key),
  }).bytes

const apply = (offer: UpdateOffer) => {
  const record = {
    readState: () => state,
    writeState: (written: VersionRecord) => {
      state = written
    },
  }
  return applyPayload(offer, versions, record, { trustedKeys: [ours.trusted] })
}

test('an update lies beside the running copy under its signed version, and is on record', async () => {
  const folder = join(versions, '0.5.0')
  const offer = service.offer(payload('0.5.0'), '../tables')
  expect(await apply(offer)).toEqual({ ok: true, version: '0.5.0', folder })
  expect(readFileSync(join(folder, 'desktop/main.js'), 'utf8')).toBe('0.5.0')
  expect(state).toEqual({ current: '0.5.0', trying: null, bad: ['0.4.9'] })
  expect(readdirSync(join(home, 'tables'))).toEqual(['campaign.json'])
})

test('an update that waits for the next start is left as it is', async () => {
  const offer = service.offer(payload('0.5.0'), '0.5.0')
  const applied = await apply(offer)
  const askedBefore = service.asked.length
  expect(await apply(offer)).toEqual(applied)
  expect(service.asked).toHaveLength(askedBefore)

  // One that was damaged meanwhile is fetched again.
  writeFileSync(join(versions, '0.5.0', 'desktop/main.js'), 'half')
  expect(await apply(offer)).toEqual(applied)
  expect(readFileSync(join(versions, '0.5.0', 'desktop/main.js'), 'utf8')).toBe('0.5.0')
})

const NOT_NEWER =
  'That update was refused: it isn’t newer than the version you have. Nothing was changed.'

const REFUSED: [what: string, offer: () => UpdateOffer, error: string][] = [
  [
    'signed by a stranger',
    () => service.offer(payload('0.5.0', throwAwayKey().privateKey), '0.5.0'),
    'That update was refused: it was signed by a key this app does not trust. Nothing was changed. It may not have come from Quorvell.',
  ],
  ['an old version that passes as new', () => service.offer(payload('0.3.0'), '0.5.0'), NOT_NEWER],
  ['a version that is a path', () => service.offer(payload('9/../../tables'), '0.5.0'), NOT_NEWER],
  [
    'no payload',
    () => service.offer(Buffer.from('hello'), '0.5.0'),
    'That update couldn’t be read (that file is not a readable payload (incorrect header check)).',
  ],
  [
    'one that would fill the memory',
    () => service.offer(Buffer.alloc(MAX_UNPACKED + 1), '0.5.0'),
    'The download didn’t finish (it is larger than any update).',
  ],
  [
    'one for a newer installed program',
    () => ({ checked: true, available: true, current: '0.4.0', latest: '0.5', needsShell: '0.5' }),
    'Version 0.5 needs a newer app than this one, so it has to come as an installer. Use the Download button.',
  ],
]
test.each(REFUSED)('%s changes nothing', async (_, offer, error) => {
  const before = state
  expect(await apply(offer())).toEqual({ ok: false, error })
  expect(state).toBe(before)
  expect(readdirSync(home)).toEqual(['tables'])
})

test('a versions folder that can’t be written to leaves the record as it was', async () => {
  writeFileSync(versions, 'in the way')
  const before = state
  expect(await apply(service.offer(payload('0.5.0'), '0.5.0'))).toMatchObject({
    error: expect.stringMatching(/^That update couldn’t be unpacked \(/),
  })
  expect(state).toBe(before)
})

test('tidying up leaves nothing but what is to be kept', () => {
  for (const name of ['0.4.1', '0.5.0', '0.5.0.part'])
    mkdirSync(join(versions, name, 'server'), { recursive: true })
  expect(keepOnly(versions, ['0.5.0', null])).toEqual({
    removed: ['0.4.1', '0.5.0.part'],
    failed: [],
  })
  expect(keepOnly(versions, [null])).toEqual({ removed: ['0.5.0'], failed: [] })
  expect(keepOnly(join(home, 'none'), [])).toEqual({ removed: [], failed: [] })
})
