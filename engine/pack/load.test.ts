/*
 * Tests loading from text, from a file and from a folder, with the printed form of the problems.
 * `loadPack` returns its problems, `loadPackFile` throws them as a `PackError`, and
 * `loadPackDirectory` collects them per file beside the packs that did load. The file tests write
 * into temporary folders, which are noted in `folders` and removed after each test. The last cases
 * feed in oversized input and need an answer within the time limit.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, test } from 'vitest'
import { loadPack, loadPackDirectory, loadPackFile } from './load.ts'
import { formatProblems, PackError } from './problems.ts'

const GOOD = `{
  "id": "tiny",
  "name": "Tiny",
  "version": "1.0.0",
  "attributes": [{ "key": "str", "name": "Strength" }],
  "sheet": { "tabs": [{ "key": "main", "sections": [] }] }
}`

/**
 * The line breaks and indents are part of the test, because the expected problems name lines and
 * columns of this text.
 */
const FIVE_MISTAKES = `{
  "id": "Tiny",
  "name": "Tiny",
  "version": "1.0.0",
  "attributes": [
    { "key": "str", "name": "Strength" },
    { "key": "2nd", "name": "Second" }
  ],
  "resources": [{ "key": "hp", "name": "Hit Points" }],
  "derived": [
    { "key": "ac", "name": "Armour Class", "formula": "10 + stt" }
  ],
  "rollTemplates": [{ "key": "check", "name": "Check", "formula": "1d20 +" }],
  "sheet": { "tabs": [{ "key": "main", "sections": [] }] }
}`

const folders: string[] = []

function folderOf(files: Record<string, string>): string {
  const folder = mkdtempSync(join(tmpdir(), 'packs-'))
  folders.push(folder)
  for (const [name, text] of Object.entries(files)) writeFileSync(join(folder, name), text)
  return folder
}

afterEach(() => {
  // `splice(0)` empties the shared list while handing over its contents. Otherwise the next run
  // would try to remove the same folder again, and `rmSync` throws for a path that is gone.
  for (const folder of folders.splice(0)) rmSync(folder, { recursive: true })
})

test('five mistakes are five problems, printed with place and hint', () => {
  const { ok, pack, problems } = loadPack(FIVE_MISTAKES, 'tiny.system.json')
  expect({ ok, pack }).toEqual({ ok: false, pack: null })
  expect(formatProblems(problems)).toMatchInlineSnapshot(`
    "  ERROR  tiny.system.json:2:3
             id: "id" is "Tiny", which isn't in the expected format
             hint: lowercase letters, numbers and dashes only (it becomes part of a filename)
      ERROR  tiny.system.json:7:7
             attributes.1.key: "2nd" is not a usable key
             hint: keys are used inside formulas, so: letters, numbers and underscore, not starting with a number
      ERROR  tiny.system.json:9:17
             resources.0: resource "hp" needs a "max" (a number or a formula)
      ERROR  tiny.system.json:13:56
             rollTemplates.0.formula: roll template "check": unexpected the end of the formula
             hint: 1d20 +
                         ^
      ERROR  tiny.system.json:11:44
             derived.0.formula: "ac" refers to "stt", which this pack never defines
             hint: did you mean "str"?"
  `)
})

test('a file that is no JSON is one problem', () => {
  // Columns count from 1, so the closing brace of this text is at column 9. The path is empty
  // because there is no parsed value to point into.
  expect(loadPack('{"a": 1,}', 'a.system.json').problems).toEqual([
    {
      severity: 'error',
      file: 'a.system.json',
      line: 1,
      column: 9,
      path: '',
      message: 'trailing comma before "}"',
      hint: 'this is a JSON syntax problem -- the file could not be read at all',
    },
  ])
})

test('a pack must be an object', () => {
  // All three are valid JSON, so they get past the parser and are refused only by the check for an
  // object. Without a filename the problems carry `<pack>`.
  for (const text of ['[]', 'null', '"pack"']) {
    expect(loadPack(text).problems).toEqual([
      expect.objectContaining({
        file: '<pack>',
        line: 1,
        column: 1,
        path: '',
        message: 'a system pack must be a JSON object',
      }),
    ])
  }
})

test('one broken file of a folder never stops the others', () => {
  // `c.json` is broken too, but it lacks the ending `.system.json`, so it appears neither among
  // the packs nor among the failures.
  const folder = folderOf({ 'a.system.json': GOOD, 'b.system.json': FIVE_MISTAKES, 'c.json': '{' })
  // A folder with the right ending is picked up by name and fails only on reading. That error is
  // no `PackError`, so its failure has nothing but a message.
  mkdirSync(join(folder, 'd.system.json'))
  const { packs, failures } = loadPackDirectory(folder)
  expect(packs).toMatchObject([{ id: 'tiny', sourcePath: join(folder, 'a.system.json') }])
  expect(failures).toEqual([
    { file: 'b.system.json', problems: loadPack(FIVE_MISTAKES, 'b.system.json').problems },
    { file: 'd.system.json', problems: [{ message: expect.stringContaining('EISDIR') }] },
  ])
  expect(() => loadPackFile(join(folder, 'b.system.json'))).toThrow(PackError)
  expect(() => loadPackFile(join(folder, 'b.system.json'))).toThrow(
    /^b\.system\.json: 5 problem\(s\)\n {2}ERROR {2}b\.system\.json:2:3\n/,
  )
  // A folder that doesn't exist counts as an empty one and doesn't throw.
  expect(loadPackDirectory(join(folder, 'nowhere'))).toEqual({ packs: [], failures: [] })
})

test('a problem that knows little of itself is printed as an error without the gaps', () => {
  // Without a severity the problem is printed as an error. The place is built from whatever is
  // known, so a line and column without a file give just `4:2`.
  expect(formatProblems([{ message: 'gone' }, { message: 'taken', line: 4, column: 2 }])).toBe(
    '  ERROR\n         gone\n  ERROR  4:2\n         taken',
  )
})

/** Packs come from strangers. Each of these once took a loader of this kind down or kept it busy. */
test.each<[string, object]>([
  ['a formula of 2,001 characters', { derived: [{ key: 'a', formula: '1'.padEnd(2001) }] }],
  [
    'a chain of 5,000 derived stats',
    {
      derived: Array.from({ length: 5000 }, (_, i) => ({ key: `s${i}`, formula: `s${i + 1}` })),
    },
  ],
  [
    'thousands of misspelt names among thousands of names',
    {
      fields: Array.from({ length: 20_000 }, (_, i) => ({ key: `someField${i}`, type: 'number' })),
      derived: Array.from({ length: 20_000 }, (_, i) => ({
        key: `s${i}`,
        formula: `someFeild${i}`,
      })),
    },
  ],
])(
  '%s is answered in words',
  (_, blocks) => {
    // The blocks go in without an id, name, version or sheet. In the chain each stat refers to the
    // next, up to `s4999`, which names an `s5000` that doesn't exist. The long formula is a 1
    // followed by 2,000 spaces.
    const { ok, problems } = loadPack(JSON.stringify(blocks))
    expect(ok).toBe(false)
    // Checks only that problems come back as a list instead of an exception, leaving their number
    // and wording open.
    expect(problems.length).toBeGreaterThan(3)
  },
  // A loader that compares everything with everything takes minutes, whatever the machine.
  60_000,
)
