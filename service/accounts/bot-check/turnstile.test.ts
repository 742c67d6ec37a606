import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { settingsFrom, verify } from './turnstile.ts'

const dir = mkdtempSync(join(tmpdir(), 'bots-'))
afterAll(() => rmSync(dir, { recursive: true }))

const keys = { siteKey: '0x4AAA', secretKey: '0x4BBB' }
const real = { ...keys, file: '' }
const testing = { ...real, siteKey: '1x00000000000000000000AA' }

test.each([
  [keys, 'on'],
  [{ siteKey: ' 0x4AAA ', secretKey: '0x4BBB\n', enabled: 'false' }, 'on'],
  [{ ...keys, enabled: false }, 'off'],
  [{ siteKey: '0x4AAA' }, 'off'],
  [{ ...keys, siteKey: '0x4...' }, 'off'],
  [{ ...keys, secretKey: 'your_secret_key' }, 'off'],
])('with the settings %j the check is %s', (written, state) => {
  for (const line of ['log', 'error'] as const) vi.spyOn(console, line).mockReturnValue()
  writeFileSync(join(dir, 'turnstile.json'), JSON.stringify(written))
  expect(settingsFrom(dir)).toEqual(state === 'on' ? { ...keys, file: expect.any(String) } : null)
  vi.restoreAllMocks()
})

test.each([
  ['solved at this door', real, { success: true, action: 'forgot' }, true],
  [
    'solved at another door',
    real,
    { success: true, action: 'signin' },
    'was for signin, not forgot',
  ],
  ['solved at no door', real, { success: true }, 'was for no action'],
  ['of a test key', testing, { success: true }, true],
  ['of a test key, for another door', testing, { success: true, action: 'signin' }, 'not forgot'],
  ['spent', real, { success: false, 'error-codes': ['timeout-or-duplicate'] }, 'duplicate'],
  ['that nobody answers for', real, null, 'could not reach'],
])('a token %s', async (_what, settings, answer, verdict) => {
  const client = vi.fn(async () => new Response(answer && JSON.stringify(answer), { status: 500 }))
  const got = await verify(settings, 'x'.repeat(2048), 'forgot', { ip: '203.0.113.7', client })
  expect(got).toEqual(
    verdict === true ? { ok: true } : { ok: false, why: expect.stringContaining(String(verdict)) },
  )
  expect(client).toHaveBeenCalledOnce()
  expect(await verify(settings, 'x'.repeat(2049), 'forgot', { client })).toMatchObject({
    ok: false,
  })
  expect(client).toHaveBeenCalledOnce()
})
