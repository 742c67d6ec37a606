import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { blankCharacter, buildRoll, loadPack, resolveCharacter } from '../../engine/index.ts'
import { scaffold, slugFor } from './scaffold.ts'

let home: string
let dir: string
let builtInDir: string
const before = process.env.TMPDIR

beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'scaffold-'))
  dir = join(home, 'yours', 'systems')
  builtInDir = join(home, 'built-in')
  // So that a scratch folder which stays behind is found.
  process.env.TMPDIR = home
})
afterEach(() => {
  expect(readdirSync(home).filter((name) => name !== 'yours' && name !== 'built-in')).toEqual([])
  if (before === undefined) delete process.env.TMPDIR
  else process.env.TMPDIR = before
  rmSync(home, { recursive: true })
})

test.each([
  ['Starfall Frontier!', 'starfall-frontier'],
  ['Épée', 'epee'],
  ['  SRD 5.2 ', 'srd-5-2'],
  [`${'a'.repeat(47)} frontier`, 'a'.repeat(47)],
  ['Con', 'con-game'],
  ['!!!', ''],
  ['\u0301\u0302', ''],
])('a game called "%s" has the id "%s"', (name, id) => {
  expect(slugFor(name)).toBe(id)
})

test.each([
  { pool: false, athletics: '1d20', health: 22 },
  { pool: true, athletics: '2d6', health: 5 },
])('a new game (pool: $pool) loads without a word and can be played', (kind) => {
  const { file, pack } = scaffold(' Nightfall ', { pool: kind.pool, dir, builtInDir })
  expect(pack).toMatchObject({ id: 'nightfall', name: 'Nightfall', sourcePath: file })
  const text = readFileSync(file, 'utf8')
  expect(loadPack(text, basename(file)).problems).toEqual([])

  const sheet = resolveCharacter(pack, blankCharacter(pack))
  expect(sheet.resources).toMatchObject([{ value: kind.health, max: kind.health }])
  expect(buildRoll(pack, sheet, 'check', { skill: 'athletics' })).toMatchObject({
    notation: kind.athletics,
  })
})

test('no name is given twice, whoever has it and whatever their file is called', () => {
  const make = (name: string) => () => scaffold(name, { dir, builtInDir })
  const { file } = make('Harbour')()
  const text = readFileSync(file, 'utf8')
  writeFileSync(join(dir, 'old.system.json'), '{"id": "islands"}')
  scaffold('SRD 5.2', { dir: builtInDir, builtInDir })

  expect(make('harbour!')).toThrow(
    'harbour.system.json already exists. Pick another name, or edit that one.',
  )
  expect(make('Islands')).toThrow('A game system with the id "islands" already exists.')
  expect(make('SRD 5.2')).toThrow('A game system with the id "srd-5-2" already exists.')
  expect(make('!!!')).toThrow('Give the game a name.')
  expect(readFileSync(file, 'utf8')).toBe(text)
  expect(readdirSync(dir).sort()).toEqual(['harbour.system.json', 'old.system.json'])
})
