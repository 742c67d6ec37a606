import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { template } from '../../ground/packs/template.ts'
import { create, inspect, isTheirs, list, userDirFor } from './game-systems.ts'

let data: string
let dir: string
beforeEach(() => {
  data = mkdtempSync(join(tmpdir(), 'systems-'))
  dir = userDirFor(data)
  mkdirSync(dir)
})
afterEach(() => rmSync(data, { recursive: true }))

function write(name: string, content: string | object): string {
  const file = join(dir, `${name}.system.json`)
  writeFileSync(file, typeof content === 'string' ? content : JSON.stringify(content, null, 2))
  return file
}

const tides = template({ id: 'tides', name: 'Tides', pool: false })
const broken = Array.from({ length: 5 }, (_, at) => ({ key: `d${at}`, name: 'D', formula: '1 +' }))

test.each([
  {
    content: `\uFEFF${JSON.stringify(tides)}`,
    is: {
      ok: false,
      readable: false,
      name: 'my',
      problems: [{ line: 1, message: expect.stringContaining('Save it as “UTF-8”') }],
    },
  },
  { content: tides, is: { ok: true, id: 'tides', name: 'Tides', version: '0.1.0', problems: [] } },
  {
    content: { ...tides, derived: [...tides.derived, ...broken] },
    is: { ok: false, readable: true, id: 'tides', name: 'Tides', more: 2 },
    shown: 3,
  },
  {
    content: '{"id": "tides",,}',
    is: { ok: false, readable: false, id: null, name: 'my' },
    shown: 1,
  },
  { content: { name: 'Tides' }, is: { ok: false, readable: false, id: null, name: 'Tides' } },
])('a file is judged, and what can be read of it is told: $is', ({ content, is, shown }) => {
  const verdict = inspect(write('my', content), 'yours')
  expect(verdict).toMatchObject(is)
  if (shown) expect(verdict.problems).toHaveLength(shown)
  for (const { line, message } of verdict.problems) {
    expect(line).toBeGreaterThan(0)
    expect(message).not.toBe('')
  }
})

test('a file that can’t be opened is a verdict too', () => {
  mkdirSync(join(dir, 'odd.system.json'))
  expect(list(data).yours).toEqual([
    {
      file: join(dir, 'odd.system.json'),
      source: 'yours',
      ok: false,
      name: 'odd.system.json',
      problems: [{ line: null, column: null, message: 'Could not read it (EISDIR).' }],
    },
  ])
})

test('what the server would refuse for its id doesn’t count as working', () => {
  write('mine', { ...tides, id: 'srd-5-2' })
  const { yours, builtIn } = list(data)
  expect(builtIn.map(({ id, ok }) => [id, ok])).toContainEqual(['srd-5-2', true])
  expect(yours).toMatchObject([{ ok: false, id: 'srd-5-2', problems: [{ line: 2, column: 3 }] }])
})

test('a new game is written once, and its name is its own', () => {
  const made = create(data, ' Salt Roads ', { pool: true })
  expect(made).toMatchObject({ ok: true, id: 'salt-roads', name: 'Salt Roads' })
  const text = readFileSync(made.file, 'utf8')
  expect(() => create(data, 'salt roads')).toThrow(
    'You already have a game system with that name. Pick another name, or press Edit on it above.',
  )
  expect(() => create(data, '…')).toThrow('Give the game a name.')
  expect(readFileSync(made.file, 'utf8')).toBe(text)
})

test.each([
  ['mine.system.json', true],
  ['shared/mine.system.json', true],
  ['mine.json', false],
  ['../session.system.json', false],
  ['mine.system.json\0.txt', false],
  ['', false],
])('of "%s" in the user’s folder it opens: %s', (name, opens) => {
  expect(isTheirs(data, `${dir}/${name}`)).toBe(opens)
})
