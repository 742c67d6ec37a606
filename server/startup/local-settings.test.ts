import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { loadLocalSettings, SETTINGS_FILE } from './local-settings.ts'

let home: string
let folders: string[]
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'settings-'))
  folders = ['program', 'data'].map((name) => join(home, name))
  for (const folder of folders) mkdirSync(folder)
  vi.spyOn(console, 'log').mockReturnValue()
  vi.spyOn(console, 'error').mockReturnValue()
})
afterEach(() => {
  rmSync(home, { recursive: true })
  vi.restoreAllMocks()
})

function write(folder: 'program' | 'data', content: string): void {
  writeFileSync(join(home, folder, SETTINGS_FILE), content)
}

test('a settings file fills what the environment leaves open', () => {
  write(
    'data',
    JSON.stringify({
      accounts: { mode: 'on', dir: 7, publicUrl: '' },
      cloud: { dir: '/cloud' },
      payments: { provider: false },
      color: 'green',
    }),
  )
  const env = { QUORVELL_ACCOUNTS: 'off', QUORVELL_CLOUD_DIR: '' }
  loadLocalSettings(folders, env)
  expect(env).toEqual({
    QUORVELL_ACCOUNTS: 'off',
    QUORVELL_ACCOUNTS_DIR: '7',
    QUORVELL_CLOUD_DIR: '/cloud',
  })
  expect(console.log).toHaveBeenCalledWith(`  Settings: ${join(home, 'data', SETTINGS_FILE)}`)
})

test.each(['{', 'null'])('the first file counts, even broken: %s', (content) => {
  write('program', content)
  write('data', '{"accounts":{"mode":"on"}}')
  const env = {}
  loadLocalSettings(folders, env)
  expect(env).toEqual({})
  expect(console.error).toHaveBeenCalledWith(
    expect.stringMatching(/^ {2}Couldn't read .+program.+ — ignoring it\.$/),
  )
})
