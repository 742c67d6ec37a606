import { existsSync, mkdirSync, mkdtempSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { appRemoval, plan, remove, survey, sweepCommand, wants } from './uninstall.ts'

let root: string
beforeEach(() => {
  root = join(mkdtempSync(join(tmpdir(), 'uninstall-')), 'Quorvell')
  for (const folder of ['tables/harbour.images', 'systems', 'versions/0.4.81']) {
    mkdirSync(join(root, folder), { recursive: true })
  }
  for (const file of ['tables/harbour.json', 'tables/mine.json', 'systems/sea.system.json']) {
    writeFileSync(join(root, file), '0123456789')
  }
  writeFileSync(join(dirname(root), 'thesis.txt'), 'x'.repeat(1000))
})

test('games and whatever nobody knows stay, unless their owner says otherwise', () => {
  const entries = ['Cache', 'tables', 'versions', 'from a later version', '..', '.', '', '/etc']
  const [clutter, theirs] = [
    ['Cache', 'versions'],
    ['tables', 'from a later version'],
  ]
  expect(plan(root, entries)).toEqual({ remove: clutter, keep: theirs })
  expect(plan(root, entries, { keepGames: false })).toEqual({
    remove: entries.slice(0, 4),
    keep: [],
  })
})

test.each([
  [{ keepGames: false }, false],
  [{ keepGames: 'false' }, true],
  [{ keepGames: null }, true],
  [{}, true],
  [undefined, true],
])('asked with %o, games are kept: %s', (options, keepGames) => {
  expect(wants(options)).toEqual({ keepGames })
})

test('before anybody agrees, it says what is at stake', () => {
  symlinkSync(dirname(root), join(root, 'a way out'))
  expect(survey(root)).toEqual({
    root,
    exists: true,
    entries: ['a way out', 'systems', 'tables', 'versions'],
    games: 2,
    systems: 1,
    hasAccountKey: false,
    bytes: 30,
  })
  writeFileSync(join(root, 'account-key.json'), '{}')
  expect(survey(root)).toMatchObject({ hasAccountKey: true, bytes: 32 })
  expect(survey(join(root, 'none'))).toMatchObject({
    exists: false,
    entries: [],
    games: 0,
    bytes: 0,
  })
})

test('nothing outside the folder is ever removed', () => {
  const outside = ['../thesis.txt', join(dirname(root), 'thesis.txt'), 'tables/../..', '.']
  expect(remove(root, [...outside, 'gone before', 'tables'])).toEqual({
    failed: outside.map((entry) => ({ entry, why: 'outside the data folder' })),
  })
  expect(existsSync(join(dirname(root), 'thesis.txt'))).toBe(true)
  expect(existsSync(join(root, 'tables'))).toBe(false)
})

test('what Windows holds open goes once the app has ended, by its exact name', () => {
  const sweep = sweepCommand(root, ['Ann’s $cache', "Bo's", '../thesis.txt'], 4711, 'win32')
  expect(sweep?.paths).toEqual([join(root, 'Ann’s $cache'), join(root, "Bo's")])
  const script = Buffer.from(sweep?.args.at(-1) ?? '', 'base64').toString('utf16le')
  const lines = script.split('\n')
  expect(lines[1]).toBe('while (Get-Process -Id 4711) { Start-Sleep -Milliseconds 400 }')
  expect(lines.slice(3)).toEqual([
    `Remove-Item -LiteralPath '${root}/Ann’’s $cache' -Recurse -Force`,
    `Remove-Item -LiteralPath '${root}/Bo''s' -Recurse -Force`,
  ])
  expect(sweepCommand(root, ['Cache'], 4711, 'linux')).toBeNull()
  expect(sweepCommand(root, ['..'], 4711, 'win32')).toBeNull()
})

test('each system has its own way to remove the program', () => {
  const folder = dirname(root)
  const path = join(folder, 'Uninstall Quorvell.exe')
  const program = join(folder, 'Quorvell.exe')
  expect(appRemoval('win32', program)).toEqual({ kind: 'run', path, exists: false, folder })
  writeFileSync(path, '')
  expect(appRemoval('win32', program)).toMatchObject({ exists: true })
  expect(appRemoval('linux')).toEqual({
    kind: 'tell',
    says: [
      'Installed from the .deb:  sudo apt remove quorvell',
      'An AppImage:              delete the .AppImage file',
      'The .tar.gz:              delete the folder you unpacked',
    ],
  })
  expect(appRemoval('darwin')).toEqual({ kind: 'tell', says: ['Drag Quorvell to the Bin.'] })
})
