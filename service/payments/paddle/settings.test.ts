import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settingsFrom } from './settings.ts'

let dir = ''
beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), 'paddle-'))
})
afterEach(() => {
  vi.restoreAllMocks()
  rmSync(dir, { recursive: true })
})

const WHOLE = { apiKey: 'pdl_sdbx_key', webhookSecret: 'pdl_ntfset_secret' }

const read = (written: object | string) => {
  const text = typeof written === 'string' ? written : JSON.stringify(written)
  writeFileSync(join(dir, 'paddle.json'), text)
  return settingsFrom(dir)
}

test('an unfinished price or token spoils nothing else, and only “production” takes real money', () => {
  const prices = { pro: 'pri_01', elite: 'pri_...', mythic: 'PUT_PRICE_HERE', ultimate: 7 }
  const more = { prices, clientToken: 'put_token', environment: 'Production' }
  expect(read({ ...WHOLE, ...more })).toMatchObject({
    ...WHOLE,
    prices: { pro: 'pri_01' },
    clientToken: null,
    sandbox: true,
  })
  expect(read({ ...WHOLE, environment: 'production' })).toMatchObject({ sandbox: false })
})

test.each([
  ['{', 'could not be read'],
  [{ apiKey: 'pdl_sdbx_key' }, 'needs apiKey and webhookSecret'],
  [{ ...WHOLE, apiKey: 'pdl_...' }, 'still has the placeholder values'],
  [{ ...WHOLE, webhookSecret: '  ' }, 'still has the placeholder values'],
])('%o keeps payments closed, and says why without a secret', (written, why) => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  expect(read(written)).toBeNull()
  expect(log.mock.calls.flat()).toEqual([expect.stringContaining(why)])
  expect(log.mock.calls.flat().join()).not.toMatch(/pdl_/)
})
