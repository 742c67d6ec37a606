import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { heightOf } from './height.ts'
import { removeMapFile, saveMap } from './images.ts'

const dir = mkdtempSync(join(tmpdir(), 'height-'))
afterAll(() => rmSync(dir, { recursive: true }))

const GRID = { squares: 20, feet: 5, show: true }

test('a blank mat is as high as its rows', () => {
  const tall = (rows?: number) =>
    heightOf('table', { map: null, grid: { ...GRID, ...(rows && { rows }) } }, dir)
  expect([tall(), tall(10), tall(40)]).toEqual([1, 0.5, 2])
  expect(heightOf('table', { map: null, grid: null }, dir)).toBe(1)
})

test('a picture’s height is read when it comes, and that of an older one when it is first needed', () => {
  const gif = Buffer.from('GIF89a\x3c\0\x1e\0\0\0\0', 'latin1')
  const saved = saveMap(dir, 'table', gif, { name: 'cave.gif' })
  if (!saved.ok) throw new Error(saved.error)
  const { tall, ...older } = saved.map
  expect(tall).toBe(0.5)

  // Rows that were left over from a blank mat say nothing of a picture.
  const surface = { map: { ...older }, grid: { ...GRID, rows: 40 } }
  expect(heightOf('table', surface, dir)).toBe(0.5)
  removeMapFile(dir, 'table', older.file)
  expect(heightOf('table', surface, dir)).toBe(0.5)
  expect(heightOf('table', { map: older, grid: GRID }, dir)).toBe(1)
})
