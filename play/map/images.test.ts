import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { folderFor } from '../../ground/files/file-names.ts'
import { whyRefused } from '../../ground/files/image-types.ts'
import { makeStore } from '../store/store.ts'
import { emptyRoom } from '../tables/room.ts'
import { place, sit } from './fixtures/table.ts'
import {
  clearMap,
  dropImage,
  imageRecord,
  MAX_BYTES,
  MAX_PORTRAIT_BYTES,
  mayBeShown,
  readImage,
  removeMapFile,
  saveMap,
  savePortrait,
} from './images.ts'

const dir = mkdtempSync(join(tmpdir(), 'images-'))
afterAll(() => rmSync(dir, { recursive: true }))

function bytes(start: string, length = 20): Buffer {
  const made = Buffer.alloc(length)
  made.write(start, 'latin1')
  return made
}

const PNG = '\x89PNG\r\n\x1a\n'

test('a picture is what its bytes say, whatever it is called', () => {
  const saved = (start: string, length?: number) => {
    const answer = saveMap(dir, 'types', bytes(start, length), { name: 'evil.exe' })
    return answer.ok ? `${answer.map.type} ${answer.map.file.split('.')[1]}` : answer.error
  }
  expect(saved(PNG, 9)).toBe('image/png png')
  expect(saved('\xff\xd8\xff')).toBe('image/jpeg jpg')
  expect(saved('GIF89a')).toBe('image/gif gif')
  expect(saved('RIFF\0\0\0\0WEBP')).toBe('image/webp webp')
  expect(saved('\0\0\0\x1cftypavif')).toBe('image/avif avif')
  expect(saved('BM')).toBe('image/bmp bmp')
  expect(saved('\0\0\x01\0\x01')).toBe('image/x-icon ico')

  expect(saved(PNG, 8)).toMatch(/^That file isn’t an image we can show\./)
  expect(saved('RIFF\0\0\0\0WAVE')).toBe(whyRefused(bytes('Dear diary')))
  expect(saved('\0\0\0\x1cftypheic')).toMatch(/HEIC photo/)
  expect(saved('II*\0')).toMatch(/TIFF/)
  expect(saved('%PDF-1.7')).toMatch(/PDF/)
  expect(saved('PK\x03\x04')).toMatch(/archive/)
  expect(saved('\n  <SVG onload="alert()">', 40)).toMatch(/^SVG isn’t accepted/)
  expect(saved('<?xml version="1.0"?><!-- --><svg>', 40)).toMatch(/^SVG isn’t accepted/)
})

test('an upload is refused by its size before anything is written', () => {
  const png = (length: number) => bytes(PNG, length)
  expect(saveMap(dir, 'sizes', Buffer.alloc(0), { name: '' })).toEqual({
    error: 'That upload arrived empty.',
  })
  expect(saveMap(dir, 'sizes', png(MAX_BYTES + 1), { name: '' })).toEqual({
    error: 'That image is 12.0 MB. The limit is 12 MB — try exporting it smaller.',
  })
  expect(savePortrait(dir, 'sizes', png(5 * 1024 * 1024), { name: '' })).toEqual({
    error: 'That image is 5.0 MB. The limit is 4 MB — try exporting it smaller.',
  })
  expect(readdirSync(dir)).not.toContain(folderFor(dir, 'sizes').slice(dir.length + 1))
  const largest = savePortrait(dir, 'sizes', png(MAX_PORTRAIT_BYTES), { name: '<b>' })
  expect(largest).toMatchObject({ portrait: { label: 'b', bytes: MAX_PORTRAIT_BYTES } })
})

test('a portrait that unfolds is refused, and one that was kept before is shown to nobody; a map may', () => {
  // 23,000 pixels square, in a few bytes.
  const large = Buffer.from('89504e470d0a1a0a0000000d49484452000059d8000059d8', 'hex')
  expect(savePortrait(dir, 'unfolding', large, { name: '' })).toMatchObject({
    error: expect.stringContaining('23,000 × 23,000 pixels'),
  })
  const map = saveMap(dir, 'unfolding', large, { name: '' })
  const fine = savePortrait(dir, 'unfolding', bytes('BM'), { name: '' })
  if (!map.ok || !fine.ok) throw new Error('They should be taken.')
  const older = { file: 'token-1-ab.png' }
  writeFileSync(join(folderFor(dir, 'unfolding'), older.file), large)
  const shown = [map.map, fine.portrait, older].map((each) => mayBeShown(dir, 'unfolding', each))
  expect(shown).toEqual([true, true, false])
})

test('only a picture that the table refers to is served, and never a path', () => {
  const room = emptyRoom('served')
  const map = saveMap(dir, room.id, bytes(PNG), { name: '<>' })
  const portrait = savePortrait(dir, room.id, bytes('BM'), { name: '' })
  if (!map.ok || !portrait.ok) throw new Error('They should be taken.')
  expect([map.map.label, portrait.portrait.label]).toEqual(['map.png', 'token.bmp'])
  expect(imageRecord(room, map.map.file)).toBeNull()
  room.map = map.map
  sit(room, 'Ann', { portrait: portrait.portrait })
  expect(imageRecord(room, map.map.file)).toBe(map.map)
  expect(imageRecord(room, portrait.portrait.file)).toBe(portrait.portrait)
  expect(readImage(dir, room.id, map.map)).toEqual(bytes(PNG))

  // Somebody edited the save.
  writeFileSync(join(dir, 'secret.png'), 'secret')
  const outside = { ...map.map, file: 'map-../../secret.png' }
  room.map = outside
  expect(imageRecord(room, outside.file)).toBeNull()
  expect(readImage(dir, room.id, outside)).toBeNull()
  expect(removeMapFile(dir, room.id, '../secret.png')).toBe(false)
  expect(readdirSync(dir)).toContain('secret.png')

  clearMap(dir, room.id)
  expect(readdirSync(folderFor(dir, room.id))).toEqual([portrait.portrait.file])
  expect(readImage(dir, room.id, map.map)).toBeNull()
  clearMap(dir, 'never saved')
})

test('a picture stays until the save does without it, and for as long as a token wears it', () => {
  const store = makeStore(dir)
  const room = emptyRoom('dropped')
  const kept = () => readdirSync(folderFor(dir, room.id)).length
  for (const what of ['worn', 'dropped']) {
    const saved = savePortrait(dir, room.id, bytes(PNG), { name: what })
    if (!saved.ok) throw new Error(saved.error)
    dropImage(store, dir, room, saved.portrait.file)
    if (what === 'worn') place(room, 'Ann', { art: saved.portrait.file })
  }
  // A server that ends here finds the last save's pictures.
  expect(kept()).toBe(2)
  store.flushAll()
  expect(kept()).toBe(1)
})
