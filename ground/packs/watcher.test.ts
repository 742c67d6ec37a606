import { mkdtempSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Watch, watchPacks } from './watcher.ts'

let folder: string
let watch: Watch | undefined

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'watched-'))
  vi.spyOn(console, 'error').mockReturnValue()
})
afterEach(() => {
  watch?.stop()
  rmSync(folder, { recursive: true, force: true })
  vi.restoreAllMocks()
})

/** As an editor saves: beside the old file, then over it. */
function save(name: string): void {
  writeFileSync(join(folder, 'unfinished'), '{}')
  renameSync(join(folder, 'unfinished'), join(folder, name))
}

test('a burst of saves is told once, when it is over, and other files never', async () => {
  const told = vi.fn()
  watch = watchPacks(folder, told)
  save('harbour.system.json')
  save('harbour.system.json')
  save('islands.bestiary.json')
  save('notes.txt')
  await vi.waitFor(() => expect(told).toHaveBeenCalled())
  save('notes.txt')
  await new Promise((done) => setTimeout(done, 500))
  expect(told.mock.calls).toEqual([[['harbour.system.json', 'islands.bestiary.json']]])
})

test('a reload that fails is logged, and the next save has another chance', async () => {
  const told = vi.fn().mockImplementationOnce(() => {
    throw new Error('out of luck')
  })
  watch = watchPacks(folder, told, { quietMs: 20 })
  for (const times of [1, 2]) {
    save('harbour.system.json')
    await vi.waitFor(() => expect(told).toHaveBeenCalledTimes(times))
  }
  expect(console.error).toHaveBeenCalledWith('  Rulesets: reloading failed — out of luck')
})

test('a folder that can’t be watched stops nothing', () => {
  watchPacks(join(folder, 'nowhere'), vi.fn()).stop()
  expect(console.error).toHaveBeenCalledWith(
    expect.stringMatching(
      /^ {2}Rulesets: can't watch .+nowhere \(.+\)\. Saves will need a restart/,
    ),
  )
})
