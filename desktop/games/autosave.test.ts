import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { copyOnce, FOLDER, prune, stamp, startAutosave } from './autosave.ts'

let tables: string
let backups: string
beforeEach(() => {
  const data = mkdtempSync(join(tmpdir(), 'autosave-'))
  tables = join(data, 'tables')
  backups = join(data, 'backups')
  mkdirSync(join(tables, 'harbour.images'), { recursive: true })
})

const save = (name: string, content: string) => writeFileSync(join(tables, `${name}.json`), content)
const kept = () =>
  Object.fromEntries(
    readdirSync(join(backups, FOLDER)).map((name) => [
      name.replace('.json', ''),
      readFileSync(join(backups, FOLDER, name), 'utf8'),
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
  expect(readdirSync(backups)).toEqual([FOLDER])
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
