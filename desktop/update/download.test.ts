import { mkdtempSync, readdirSync, readFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, dirname, join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { sha256 } from '../../ground/payload.ts'
import { download, downloadUpdate } from './download.ts'
import { fakeService, type Service } from './fixtures/service.ts'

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
