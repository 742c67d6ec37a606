import { expect, test } from 'vitest'
import { refusalToShow } from './unfolding.ts'

const hex = (text: string) => Buffer.from(text.replaceAll(' ', ''), 'hex')
const side = (length: number, form: 'LE' | 'BE', bytes = 2) => {
  const written = Buffer.alloc(bytes)
  if (form === 'LE') written.writeUIntLE(length, 0, bytes)
  else written.writeUIntBE(length, 0, bytes)
  return written
}

const png = (width: number, height: number) =>
  Buffer.concat([
    hex('89504e470d0a1a0a 0000000d 49484452'),
    side(width, 'BE', 4),
    side(height, 'BE', 4),
    hex('0100000000 00000000'),
  ])

const photo = (width: number, height: number) =>
  Buffer.concat([hex('ffd8 ffc0 000b 08'), side(height, 'BE'), side(width, 'BE'), hex('011100')])

/** A film on a screen of 10 by 10, with a second picture of its own size. */
const film = (length: number) => {
  const frame = (size: number) =>
    Buffer.concat([hex('2c 0000 0000'), side(size, 'LE'), side(size, 'LE'), hex('00 02 014c 00')])
  return Buffer.concat([hex('474946383961 0a000a00 000000'), frame(10), frame(length), hex('3b')])
}

/** It says 16 by 16, and holds a file of its own. */
const icon = (length: number) =>
  Buffer.concat([hex('0000 0100 0100 1010 0000 0100 2000 00000000 16000000'), png(length, length)])

/** A real one of 60 by 20. */
const AVIF = Buffer.from(
  'AAAAHGZ0eXBhdmlmAAAAAG1pZjFhdmlmbWlhZgAAANZtZXRhAAAAAAAAACFoZGxyAAAAAAAAAABwaWN0AAAAAAAAAAAAAAAAAAAAACJpbG9jAAAAAERAAAEAAQAAAAAA+gABAAAAAAAAACMAAAAjaWluZgAAAAAAAQAAABVpbmZlAgAAAAABAABhdjAxAAAAAA5waXRtAAAAAAABAAAAVmlwcnAAAAA4aXBjbwAAAAxhdjFDgSACAAAAABRpc3BlAAAAAAAAADwAAAAUAAAAEHBpeGkAAAAAAwgICAAAABZpcG1hAAAAAAAAAAEAAQOBAgMAAAArbWRhdBIACgk4FTubSAhoNIAyFB/yYoTgABYAAKxDfGIBAkLvKJsw',
  'base64',
)

/** The picture inside names its sides with more digits, and so is far larger than the file says. */
function lyingAvif(): Buffer {
  const lying = Buffer.from(AVIF)
  const sides = lying.indexOf(hex('38153b9b')) + 1
  hex('3ffb').copy(lying, sides)
  return lying
}

/** Its one picture lies in 65,535 pieces behind the file's end. */
function emptyAvif(): Buffer {
  const empty = Buffer.from(AVIF)
  hex('0040 0001 0001 0000 ffffffff ffff').copy(empty, empty.indexOf('iloc') + 8)
  return empty
}

test.each<[what: string, bytes: Buffer, refusal: string | null]>([
  ['a phone’s photo', photo(5712, 4284), null],
  ['a wide one of as many pixels', photo(12_000, 2000), null],
  ['a PNG of a few bytes that unfolds', png(23_000, 23_000), '23,000 × 23,000'],
  ['a GIF', film(3000), null],
  ['a GIF with a picture that nobody expects', film(30_000), '30,000 × 30,000'],
  ['an icon', icon(256), null],
  ['an icon with a huge file in it', icon(9000), '9,000 × 9,000'],
  ['an AVIF', AVIF, null],
  ['an AVIF that calls itself small', lyingAvif(), '61,038 × '],
  ['an AVIF in countless empty pieces', emptyAvif(), 'can’t tell how large'],
  ['an AVIF that ends too early', AVIF.subarray(0, 200), 'can’t tell how large'],
  ['a picture without anything in it', hex('89504e470d0a1a0a 00'), null],
])('%s is judged by all that browsers would work out', (_what, bytes, refusal) => {
  const refused = refusalToShow(bytes)
  if (refusal === null) expect(refused).toBeNull()
  else expect(refused?.error).toContain(refusal)
})
