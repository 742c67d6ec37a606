import { chmodSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { systemOf } from './system.ts'

const SNAP = '#!/bin/sh\nexec /snap/bin/chromium "$@"\n'

let home: string
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'system-'))
  vi.stubEnv('CHROMIUM', undefined)
  vi.stubEnv('PATH', `${join(home, 'a')}:${join(home, 'b')}`)
  vi.stubEnv('ProgramFiles', join(home, 'programs'))
  vi.stubEnv('LOCALAPPDATA', join(home, 'own'))
})
afterEach(() => {
  vi.unstubAllEnvs()
  rmSync(home, { recursive: true })
})

const EDGE = 'programs/Microsoft/Edge/Application/msedge.exe'
test('a Chromium that sees only its own folder finds profile and pages there', () => {
  vi.stubEnv('HOME', home)
  const [program, page] = [join(home, 'chromium'), join(home, '.config', 'launcher', 'index.html')]
  writeFileSync(program, SNAP)
  vi.stubEnv('CHROMIUM', program)
  mkdirSync(dirname(page), { recursive: true })
  writeFileSync(page, 'a page')
  const { browserFolder, readable } = systemOf('linux')
  const own = join(home, 'snap', 'chromium', 'common', 'Quorvell')
  expect(browserFolder('/data')).toBe(own)
  expect(readable(page)).toBe(join(own, 'launcher', 'index.html'))
  expect(readFileSync(readable(page), 'utf8')).toBe('a page')
  vi.stubEnv('CHROMIUM', '/usr/bin/chromium')
  expect([browserFolder('/data'), readable(page)]).toEqual(['/data', page])
})

test.each<{ on: NodeJS.Platform; there: Record<string, string>; found: string | null }>([
  { on: 'linux', there: {}, found: null },
  {
    on: 'linux',
    there: { 'a/brave-browser': '', 'b/google-chrome': '' },
    found: 'b/google-chrome',
  },
  { on: 'linux', there: { 'a/chromium': SNAP, 'b/microsoft-edge': '' }, found: 'b/microsoft-edge' },
  { on: 'linux', there: { 'a/chromium-browser': SNAP }, found: 'a/chromium-browser' },
  { on: 'win32', there: { 'a/chromium': '' }, found: null },
  {
    on: 'win32',
    there: { 'own/Google/Chrome/Application/chrome.exe': '', [EDGE]: '' },
    found: EDGE,
  },
])('on $on, of $there the windows are drawn by $found', ({ on, there, found }) => {
  for (const [name, content] of Object.entries(there)) {
    mkdirSync(dirname(join(home, name)), { recursive: true })
    writeFileSync(join(home, name), content)
    chmodSync(join(home, name), 0o755)
  }
  expect(systemOf(on).findBrowser()).toBe(found && join(home, found))
  vi.stubEnv('CHROMIUM', '/my/own')
  expect(systemOf(on).findBrowser()).toBe('/my/own')
})
