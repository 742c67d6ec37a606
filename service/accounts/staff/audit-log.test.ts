import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Audit, KEEP } from './audit-log.ts'

let dir: string
beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), 'audit-'))
})
afterEach(() => {
  vi.restoreAllMocks()
  rmSync(dir, { recursive: true })
})

const file = () => join(dir, 'admin-log.json')
const held = () => readFileSync(file(), 'utf8')

test('a full log drops its oldest line for a new one, and is read again as it was written', () => {
  const lines = Array.from({ length: KEEP }, (_, at) => ({ at, who: 'ann', note: `#${at}` }))
  writeFileSync(file(), JSON.stringify({ lines }))
  const line = new Audit(dir).write('x'.repeat(40), 'give', 'bram', 'Salt “Coast”\nfor good')
  expect(line.who).toHaveLength(32)
  expect(held()).toBe(JSON.stringify({ lines: [...lines.slice(1), line] }, null, 2))
  expect(statSync(file()).mode & 0o777).toBe(0o600)
  expect(new Audit(dir).recent(1)).toEqual([line])
})

test('a log is searched in every column, newest first', () => {
  const log = new Audit(null)
  for (let at = 0; at < 250; at++) log.write(at % 2 ? 'Ann' : '', 'tier', `player-${at}`)
  expect(log.recent(0).map(({ target }) => target)).toEqual(['player-249'])
  expect(log.recent(500)).toHaveLength(200)
  expect(log.recent(undefined, '  ')).toHaveLength(30)
  expect(log.recent(2, 'ANN TIER player-1').map(({ target }) => target)).toEqual([
    'player-199',
    'player-197',
  ])
  expect(log.recent(1, '? tier')).toMatchObject([{ who: '?', target: 'player-248', detail: '' }])
})

test('a log that can’t be read is never written over', () => {
  writeFileSync(file(), '{"lines": [')
  const said = vi.spyOn(console, 'error').mockReturnValue()
  const log = new Audit(dir)
  log.write('ann', 'restart')
  expect(said.mock.lastCall?.[0]).toContain(`  Admin log: could not read ${file()} — `)
  expect(log.recent()).toHaveLength(1)
  expect(held()).toBe('{"lines": [')
})
