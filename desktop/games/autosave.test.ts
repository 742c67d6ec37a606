import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { copyOnce, FOLDER, prune, stamp, startAutosave } from './autosave.ts'
import { EARLIER } from './earlier.ts'

let tables: string
let backups: string
beforeEach(() => {
  const data = mkdtempSync(join(tmpdir(), 'autosave-'))
  tables = join(data, 'tables')
  backups = join(data, 'backups')
  mkdirSync(join(tables, 'harbour.images'), { recursive: true })
})

/** As the server does. `began` tells a game from another one in its place. */
function save(name: string, said: string, { on = '2026-01-09', began = 1 } = {}): void {
  const file = join(tables, `${name}.json`)
  writeFileSync(file, JSON.stringify({ id: name, createdAt: began, seats: [], said }, null, 1))
  const time = new Date(`${on}T20:00`)
  utimesSync(file, time, time)
}
const said = (...path: string[]) => JSON.parse(readFileSync(join(backups, ...path), 'utf8')).said
const kept = () =>
  Object.fromEntries(
    readdirSync(join(backups, FOLDER)).map((name) => [
      name.replace('.json', ''),
      said(FOLDER, name),
    ]),
  )
/** A folder in its place is a table that nobody can read. */
const spoil = (name: string) => {
  rmSync(join(tables, `${name}.json`))
  mkdirSync(join(tables, `${name}.json`))
}

test('the backup follows the tables, and no other file comes along', () => {
  expect(copyOnce(join(tables, 'none'), backups)).toEqual({
    ok: false,
    error: 'no tables folder yet',
  })
  expect(copyOnce(tables, backups)).toEqual({ ok: true, copied: 0, folder: null })
  save('harbour', 'first evening')
  save('mine', 'a dark place')
  expect(copyOnce(tables, backups)).toEqual({ ok: true, copied: 2, folder: join(backups, FOLDER) })
  save('harbour', 'second evening')
  rmSync(join(tables, 'mine.json'))
  copyOnce(tables, backups)
  expect(kept()).toEqual({ harbour: 'second evening' })
  // Whoever deleted it may not have meant to.
  expect(readdirSync(backups)).toEqual([FOLDER, EARLIER])
  expect(said(EARLIER, '2026-01-09', 'mine.json')).toBe('a dark place')
})

test('last week’s evening can be played again, also when the game was spoilt and an empty one took its place', () => {
  save('harbour', 'first evening', { on: '2026-01-02' })
  copyOnce(tables, backups)
  save('harbour', 'second evening')
  copyOnce(tables, backups)
  expect(said(EARLIER, '2026-01-02', 'harbour.json')).toBe('first evening')

  for (const spoilt of ['{"id": "harb', '{"id": "harbour", "seats": "two"}']) {
    writeFileSync(join(tables, 'harbour.json'), spoilt)
    copyOnce(tables, backups)
    expect(kept()).toEqual({ harbour: 'second evening' })
  }
  for (const words of ['', 'Where is everybody?']) {
    save('harbour', words, { began: 2 })
    copyOnce(tables, backups)
  }
  expect(kept()).toEqual({ harbour: 'Where is everybody?' })
  expect(said(EARLIER, '2026-01-09', 'harbour.json')).toBe('second evening')
  // A game in the place of that one, in turn.
  save('harbour', 'Nobody.', { began: 3 })
  copyOnce(tables, backups)
  expect(said(EARLIER, '2026-01-09', 'harbour.json')).toBe('second evening')
  expect(said(EARLIER, '2026-01-09 (2)', 'harbour.json')).toBe('Where is everybody?')
})

test('a table that can’t be copied keeps its last good copy', () => {
  save('harbour', 'first evening')
  save('mine', 'a dark place')
  copyOnce(tables, backups)
  save('mine', 'a light place')
  spoil('harbour')
  expect(copyOnce(tables, backups)).toMatchObject({ ok: true, copied: 1 })
  expect(kept()).toEqual({ harbour: 'first evening', mine: 'a light place' })

  spoil('mine')
  expect(copyOnce(tables, backups)).toEqual({ ok: true, copied: 0, folder: null })
  expect(kept()).toEqual({ harbour: 'first evening', mine: 'a light place' })
})

test('a table that nobody can read is kept too, as long as there is no better copy', () => {
  const half = '{"id": "harb'
  writeFileSync(join(tables, 'harbour.json'), half)
  expect(copyOnce(tables, backups)).toMatchObject({ ok: true, copied: 1 })
  expect(readFileSync(join(backups, FOLDER, 'harbour.json'), 'utf8')).toBe(half)
  save('harbour', 'first evening')
  copyOnce(tables, backups)
  expect(kept()).toEqual({ harbour: 'first evening' })
})

test('a copy that can’t be put by costs no other game its own', () => {
  for (const name of ['harbour', 'mine']) save(name, 'first evening')
  copyOnce(tables, backups)
  mkdirSync(join(backups, EARLIER, '2026-01-09', 'harbour.json'), { recursive: true })
  for (const name of ['harbour', 'mine']) save(name, 'second evening', { on: '2026-01-10' })
  copyOnce(tables, backups)
  expect(said(EARLIER, '2026-01-09', 'mine.json')).toBe('first evening')
})

test('a copy that a crash left under its other name still counts', () => {
  save('harbour', 'first evening')
  copyOnce(tables, backups)
  renameSync(join(backups, FOLDER), join(backups, `${FOLDER}.old`))
  mkdirSync(join(backups, `${FOLDER}.part`))
  spoil('harbour')
  save('mine', 'a dark place')
  copyOnce(tables, backups)
  expect(kept()).toEqual({ harbour: 'first evening', mine: 'a dark place' })
})

test('only the dated folders of old go, the oldest first', () => {
  const dated = [stamp(new Date(2025, 11, 31, 23, 59)), '2026-01-02-0304', '2026-01-02-0305']
  for (const name of [...dated, '2026-01-02', 'notes'])
    mkdirSync(join(backups, name), { recursive: true })
  expect(prune(backups)).toBe(0)
  expect(prune(backups, 1)).toBe(2)
  expect(readdirSync(backups).sort()).toEqual(['2026-01-02', '2026-01-02-0305', 'notes'])
  expect(prune(join(backups, 'none'), 0)).toBe(0)
})

test('backups run from the start until they are stopped, and never throw', async () => {
  const lines: string[] = []
  const log = (line: string) => lines.push(line)
  save('harbour', 'first evening')
  mkdirSync(join(backups, '2026-01-02-0304'), { recursive: true })
  const stop = startAutosave(tables, backups, { everyMs: 20, log })
  expect(readdirSync(backups)).toEqual([FOLDER])
  expect(lines).toEqual([`Backed up 1 table to ${join(backups, FOLDER)}`])
  save('mine', 'a dark place')
  await expect.poll(() => lines).toContain(`Backed up 2 tables to ${join(backups, FOLDER)}`)
  stop()
  const said = lines.length
  await new Promise((later) => setTimeout(later, 60))
  expect(lines).toHaveLength(said)

  startAutosave(tables, join(tables, 'mine.json'), { log })()
  expect(lines.at(-1)).toMatch(/^Backup didn't run: /)
})
