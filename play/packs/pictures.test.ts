import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { loadPackFile } from '../../engine/index.ts'
import { packPath, packText } from '../../ground/packs/pack-files.ts'
import { template } from '../../ground/packs/template.ts'
import { assetFor, assetsDir, MAX_BYTES } from './pictures.ts'

const PNG = Buffer.from('\x89PNG\r\n\x1a\n and the rest', 'latin1')
const JPEG = Buffer.from('\xff\xd8\xff and the rest', 'latin1')

const folder = mkdtempSync(join(tmpdir(), 'pictures-'))
const file = packPath(folder, 'harbour')
writeFileSync(file, packText(template({ id: 'harbour', name: 'Harbour', pool: false })))
const pack = loadPackFile(file)

beforeAll(() => {
  const pictures = assetsDir({ id: pack.id, sourcePath: file })
  expect(pictures).toBe(join(folder, 'harbour.assets'))
  mkdirSync(join(pictures, 'folder.png'), { recursive: true })
  const files = {
    'MAP-01.PNG': PNG,
    'photo.png': JPEG,
    'words.png': Buffer.from('<svg onload="alert(1)"/>'),
    'crow.svg': PNG,
    '.hidden.png': PNG,
    [`${'a'.repeat(81)}.png`]: PNG,
    [`${'a'.repeat(82)}.png`]: PNG,
    'largest.png': Buffer.concat([PNG, Buffer.alloc(MAX_BYTES - PNG.length)]),
    'too-large.png': Buffer.concat([PNG, Buffer.alloc(MAX_BYTES - PNG.length + 1)]),
    '../outside.png': PNG,
  }
  for (const [name, bytes] of Object.entries(files)) writeFileSync(join(pictures, name), bytes)
})
afterAll(() => rmSync(folder, { recursive: true }))

test.each([
  ['MAP-01.PNG', 'image/png'],
  ['photo.png', 'image/jpeg'],
  [`${'a'.repeat(81)}.png`, 'image/png'],
  ['largest.png', 'image/png'],
  ['words.png', undefined],
  ['crow.svg', undefined],
  ['.hidden.png', undefined],
  [`${'a'.repeat(82)}.png`, undefined],
  ['too-large.png', undefined],
  ['../outside.png', undefined],
  ['folder.png', undefined],
  ['missing.png', undefined],
])('the picture %s is served as %s', (name, type) => {
  expect(assetFor(pack, name)?.type).toBe(type)
})

test('a game that came from no file has no pictures', () => {
  const { sourcePath, ...loose } = pack
  expect(assetFor(loose, 'MAP-01.PNG')).toBeNull()
})
