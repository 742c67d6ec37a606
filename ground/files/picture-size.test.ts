import { expect, test } from 'vitest'
import { sizeOf, tallOf } from './picture-size.ts'

/** Real pictures of 60 by 20, the last without its pixels. */
const PICTURES = {
  png: 'iVBORw0KGgoAAAANSUhEUgAAADwAAAAUCAIAAABeYcl+AAAACXBIWXMAAAPoAAAD6AG1e1JrAAAAQElEQVRIie2SQQkAMACErpOtL+US7H0bCAYQMYXvyNygSjMvWvfA0rgHj5K5QZVmXrTugaVxDx4lc4MqzbzojQPyWvs9R9bWwQAAAABJRU5ErkJggg==',
  gif: 'R0lGODlhPAAUAIAAAExpcaozMyH5BAUAAAAALAAAAAA8ABQAAAIhjI+py+0Po5y02ouz3rz7D4biSJbmiabqyrbuC8fyTHMFADs=',
  webp: 'UklGRkwAAABXRUJQVlA4IEAAAABwAwCdASo8ABQAPm02l0ikIyIhJAgAgA2JZwB2AABJ+3g3gAAA/u921/90ACn7P//89M/rb+P/IrzCKu9RwAAA',
  losslessWebp: 'UklGRh4AAABXRUJQVlA4TBEAAAAvO8AEAAfQmap2pv+BiOh/AAA=',
  seeThroughWebp:
    'UklGRmYAAABXRUJQVlA4WAoAAAAQAAAAOwAAEwAAQUxQSAoAAAABB1DAiAhERP8DVlA4IDYAAAAwAwCdASo8ABQAP83m7nE/uDIrpAgD8DmJZwDSNAs+/lc4AP7eEm5P0vf7eZ+5GmDLX1IAAAA=',
  avif: 'AAAAHGZ0eXBhdmlmAAAAAG1pZjFhdmlmbWlhZgAAANZtZXRhAAAAAAAAACFoZGxyAAAAAAAAAABwaWN0AAAAAAAAAAAAAAAAAAAAACJpbG9jAAAAAERAAAEAAQAAAAAA+gABAAAAAAAAACMAAAAjaWluZgAAAAAAAQAAABVpbmZlAgAAAAABAABhdjAxAAAAAA5waXRtAAAAAAABAAAAVmlwcnAAAAA4aXBjbwAAAAxhdjFDgSACAAAAABRpc3BlAAAAAAAAADwAAAAUAAAAEHBpeGkAAAAAAwgICAAAABZpcG1hAAAAAAAAAAEAAQOBAgMAAAArbWRhdBIACgk4FTubSAhoNIAyFB/yYoTgABYAAKxDfGIBAkLvKJsw',
  turnedAvif:
    'AAAAHGZ0eXBhdmlmAAAAAG1pZjFhdmlmbWlhZgAAASFtZXRhAAAAAAAAACFoZGxyAAAAAAAAAABwaWN0AAAAAAAAAAAAAAAAAAAAADRpbG9jAAAAAERAAAIAAQAAAAABRQABAAAAAAAAACMAAgAAAAABaAABAAAAAAAAAL4AAAA4aWluZgAAAAAAAgAAABVpbmZlAgAAAAABAABhdjAxAAAAABVpbmZlAgAAAQACAABFeGlmAAAAAA5waXRtAAAAAAABAAAAYGlwcnAAAABBaXBjbwAAAAxhdjFDgSACAAAAABRpc3BlAAAAAAAAADwAAAAUAAAAEHBpeGkAAAAAAwgICAAAAAlpcm90AwAAABdpcG1hAAAAAAAAAAEAAQSBAgOEAAAAGmlyZWYAAAAAAAAADmNkc2MAAgABAAE=',
}
const picture = (name: keyof typeof PICTURES) => Buffer.from(PICTURES[name], 'base64')
const hex = (text: string) => Buffer.from(text.replaceAll(' ', ''), 'hex')

/** What a camera notes when it was held upright. */
const TIFF_NOTES = hex('4d4d 002a 00000008 0001 0112 0003 00000001 0006 0000 00000000')
const START = hex('ffd8')
const TABLE = hex('ffc4 0004 0000')
const NOTES = Buffer.concat([hex('ffe1 0022 457869660000'), TIFF_NOTES])
const FRAME = hex('ffc2 000b 08 0014 003c 01 011100')

/** The notes stand before the picture, behind its head of 33 bytes. */
function pngWithNotes(): Buffer {
  const chunk = Buffer.concat([hex('0000001a'), Buffer.from('eXIf'), TIFF_NOTES, hex('00000000')])
  const plain = picture('png')
  return Buffer.concat([plain.subarray(0, 33), chunk, plain.subarray(33)])
}

function bitmap(height: number): Buffer {
  const made = Buffer.alloc(54)
  made.write('BM')
  made.writeInt32LE(40, 14)
  made.writeInt32LE(60, 18)
  made.writeInt32LE(height, 22)
  return made
}

test.each<[string, Buffer, string | null]>([
  ['a PNG', picture('png'), '60 × 20'],
  ['a GIF', picture('gif'), '60 × 20'],
  ['a WebP', picture('webp'), '60 × 20'],
  ['a lossless WebP', picture('losslessWebp'), '60 × 20'],
  ['a WebP to see through', picture('seeThroughWebp'), '60 × 20'],
  ['an AVIF', picture('avif'), '60 × 20'],
  [
    'a GIF whose first picture is larger than it says',
    hex(
      '474946383961 0a000a00 80 0000 000000ffffff 21fe0100 00 2c 0000 0000 3c00 1400 00 02 0000 3b',
    ),
    '60 × 20',
  ],
  ['a bitmap from its upper row', bitmap(-20), '60 × 20'],
  [
    'an icon of two sizes',
    hex('0000 0100 0200 1010 0000000000000000000000000000 0020'),
    '256 × 32',
  ],
  ['a photo', Buffer.concat([START, TABLE, hex('ff'), FRAME]), '60 × 20'],
  [
    'a photo behind a mark that stands alone',
    Buffer.concat([START, hex('ffd0'), FRAME]),
    '60 × 20',
  ],
  ['a photo taken upright', Buffer.concat([START, NOTES, TABLE, FRAME]), '20 × 60'],
  ['a PNG made of one', pngWithNotes(), '20 × 60'],
  ['an AVIF made of one', picture('turnedAvif'), '20 × 60'],
  ['a photo that ends too early', Buffer.concat([START, NOTES, TABLE]), null],
  ['an AVIF that ends too early', picture('avif').subarray(0, 200), null],
  ['a picture without any height', bitmap(0), null],
  ['no picture', Buffer.from('Dear diary'), null],
])('%s is as large as browsers show it', (_what, bytes, size) => {
  const read = sizeOf(bytes)
  expect(read && `${read.width} × ${read.height}`).toBe(size)
  expect(tallOf(bytes)).toBe(read ? read.height / read.width : 1)
})
