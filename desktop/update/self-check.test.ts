import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { hold } from '../../ground/files/fixtures/hold.ts'
import { sha256 } from '../../ground/payload.ts'
import { installedApp } from '../../tests/installed-app.ts'
import type { RunningCopy } from '../running.ts'
import { throwAwayKey } from './fixtures/keys.ts'
import { checkRunning, trustedKeysFor } from './self-check.ts'
import { TRUSTED_KEYS } from './trusted-keys.ts'
import type { VersionRecord } from './version-record.ts'

let app: Awaited<ReturnType<typeof installedApp>>
let running: RunningCopy
let state: VersionRecord
beforeEach(async () => {
  app = await installedApp('0.4.0')
  running = { kind: 'downloaded', dir: await app.download('0.4.81'), version: '0.4.81', why: null }
  state = { current: '0.4.81', trying: null, bad: ['0.4.80'] }
})

const check = (copy: RunningCopy | null) =>
  checkRunning(
    copy,
    [app.trusted],
    {
      readState: () => state,
      writeState: (written) => {
        state = written
      },
    },
    new Date('2026-09-21T10:15:30.123Z'),
  )

test('an untouched version goes on, and the installed copy isn’t asked', () => {
  expect(check(running)).toEqual({ ok: true })
  expect(check({ ...running, kind: 'shipped' })).toEqual({ ok: true, skipped: true })
  expect(check(null)).toEqual({ ok: true, skipped: true })
})

test('a file that another program holds wasn’t changed', () => {
  hold(join(running.dir, 'desktop/main.js'))
  expect(check(running)).toEqual({ ok: true, skipped: true })
  expect(existsSync(running.dir)).toBe(true)
})

test.each([
  ['a file that was changed', false, 'desktop/main.js is damaged'],
  ['a file that was changed with its hash', true, 'its signature does not match its contents'],
])('%s sets the version aside, free to come again', (_, andItsHash, error) => {
  const file = join(running.dir, 'desktop/main.js')
  const before = sha256(readFileSync(file))
  writeFileSync(file, 'mine')
  const list = join(running.dir, 'payload.json')
  if (andItsHash) {
    writeFileSync(list, readFileSync(list, 'utf8').replace(before, sha256(Buffer.from('mine'))))
  }
  const movedTo = `${running.dir}.tampered-2026-09-21T10-15-30-123Z`
  expect(check(running)).toEqual({ ok: false, version: '0.4.81', error, movedTo })
  expect([existsSync(running.dir), existsSync(movedTo)]).toEqual([false, true])
  expect(state).toEqual({ current: null, trying: null, bad: ['0.4.80'] })
})

test('the keys are the installed copy’s, where it has some', async () => {
  expect(await trustedKeysFor()).toBe(TRUSTED_KEYS)
  expect(await trustedKeysFor(join(app.dir, 'nowhere'))).toBe(TRUSTED_KEYS)
  const { trusted } = throwAwayKey()
  const source = `export const TRUSTED_KEYS = ${JSON.stringify([trusted])}`
  writeFileSync(join(app.dir, 'desktop', 'trusted-keys.js'), source)
  expect(await trustedKeysFor(join(app.dir, 'desktop'))).toEqual([trusted])
})
