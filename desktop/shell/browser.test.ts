import { mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { hold } from '../../ground/files/fixtures/hold.ts'
import { startBrowser } from './browser.ts'

test('how somebody has set up the windows stays, also when another program held that for a moment', async () => {
  const profile = mkdtempSync(join(tmpdir(), 'profile-'))
  const file = join(profile, 'Default', 'Preferences')
  mkdirSync(join(profile, 'Default'))
  writeFileSync(file, '{"zoom": 2}')
  hold(file, 2)
  vi.stubEnv('CHROMIUM', '/bin/false')
  onTestFinished(() => void vi.unstubAllEnvs())
  await expect(startBrowser('Quorvell', profile)).rejects.toThrow('ended with code 1')
  expect(JSON.parse(readFileSync(file, 'utf8'))).toMatchObject({ zoom: 2 })
})
