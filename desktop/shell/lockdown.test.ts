import { beforeEach, expect, test } from 'vitest'
import { allowDevTools, build } from '../windows/menu.ts'
import { type FakeShell, type FakeWindow, makeFakeShell } from './fixtures/shell.ts'
import { lockDown, openOutside, safePreferences } from './lockdown.ts'

const GAME = 'http://192.168.1.20:31337/g/K7Q2MX'
const LAUNCHER = 'file:///opt/quorvell/index.html'
const CLOUD = 'https://quorvell.test/cloud'

let shell: FakeShell
let window: FakeWindow

beforeEach(() => {
  shell = makeFakeShell()
  lockDown(shell, CLOUD)
  window = shell.open({ width: 1280, height: 860, preferences: safePreferences() })
})

const openedOutside = () => shell.did.flatMap(([name, url]) => (name === 'openUrl' ? [url] : []))

test('only a web page leaves the app, under its normal address', () => {
  const others = [
    'file:///etc/passwd',
    'mailto:ada@quorvell.test',
    'smb://disk',
    'salt',
    '//a.test',
  ]
  for (const address of [...others, 'https://a.test/\0', 'javascript:alert(1)']) {
    expect(openOutside(shell, address), address).toBe(false)
  }
  expect(openOutside(shell, 'HTTPS://Quorvell.test')).toBe(true)
  expect(openedOutside()).toEqual(['https://quorvell.test/'])
})

test.each([
  [GAME, GAME, true],
  [GAME, 'http://192.168.1.20:31337/', true],
  [GAME, 'http://192.168.1.20:8080/', false],
  [GAME, 'https://192.168.1.20:31337/', false],
  [GAME, 'file:///etc/passwd', false],
  [GAME, 'nowhere', false],
  [LAUNCHER, LAUNCHER, true],
  [LAUNCHER, 'file:///etc/passwd', false],
  [LAUNCHER, GAME, false],
  ['data:text/html,a', 'data:text/html,b', false],
  ['', GAME, false],
])('from %s to %s: %s', (from, to, allowed) => {
  window.load(from)
  expect(window.page.goesTo(to)).toBe(allowed)
  expect(openedOutside()).toEqual(!allowed && to.startsWith('http') ? [to] : [])
})

test('a page opens no window but the one that keeps copies of games, and embeds nothing', () => {
  expect(window.page.opens(CLOUD)).toMatchObject({ width: 560, height: 700, hideMenu: true })
  expect(window.page.opens(`${CLOUD}?a`)).toBe('refuse')
  expect(window.page.opens('steam://run')).toBe('refuse')
  expect(openedOutside()).toEqual([`${CLOUD}?a`])
  expect(window.page.embeds()).toBe(false)
  expect(shell.did).toContainEqual(['permissions', 'clipboard-sanitized-write'])
})

test.each([
  ['linux', { key: 'F12' }, true],
  ['linux', { key: 'I', control: true, shift: true }, true],
  ['linux', { key: 'i', meta: true, alt: true }, false],
  ['darwin', { key: 'i', meta: true, alt: true }, true],
  ['darwin', { key: 'i' }, false],
] as const)('on %s the developer tools answer to %o: %s', (platform, key, answers) => {
  allowDevTools(window.page, platform)
  expect(window.page.presses(key)).toBe(answers)
  expect(shell.did.some(([name]) => name === 'toggleDevTools')).toBe(answers)
})

test('only macOS has a menu, and text can be pasted by it', () => {
  expect(build('linux', 'Quorvell', () => {})).toBe(null)
  expect(build('win32', 'Quorvell', () => {})).toBe(null)
  const menu = build('darwin', 'Quorvell', () => {}) ?? []
  expect(menu.map(({ label }) => label)).toEqual(['Quorvell', 'Edit', 'Window', 'Help'])
  expect(menu[1]?.items).toContainEqual({ role: 'paste' })
})
