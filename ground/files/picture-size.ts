// How large browsers show a picture, read from its bytes. They turn a photo that was taken with the camera on
// its side, so its width and height change places here too.
import { avif } from './avif.ts'
import { identify, type PictureSize } from './image-types.ts'

/** Null when the bytes don't say. Reading past their end throws. */
type Reader = (bytes: Buffer) => PictureSize | null

const READERS: Record<string, Reader> = { png, jpg, gif, webp, avif, bmp, ico }

/** Null when it can't be read. */
export function sizeOf(bytes: Buffer): PictureSize | null {
  const read = READERS[identify(bytes)?.ext ?? '']
  try {
    const size = read?.(bytes) ?? null
    return size && size.width > 0 && size.height > 0 ? size : null
  } catch {
    // It ends too early.
    return null
  }
}

/** The height of a picture in its widths. One whose size can't be read counts as square. */
export function tallOf(bytes: Buffer): number {
  const size = sizeOf(bytes)
  return size ? size.height / size.width : 1
}

function png(bytes: Buffer): PictureSize | null {
  let size: PictureSize | null = null
  // What a browser should know of a picture stands before the picture itself.
  for (let at = 8; at + 8 <= bytes.length; at += 12 + bytes.readUInt32BE(at)) {
    const name = nameAt(bytes, at + 4)
    if (name === 'IDAT') break
    if (name === 'IHDR') {
      size ??= { width: bytes.readUInt32BE(at + 8), height: bytes.readUInt32BE(at + 12) }
    }
    if (name === 'eXIf' && size) return turnedBy(bytes.subarray(at + 8), size)
  }
  return size
}

const EXIF = 'Exif\0\0'

function jpg(bytes: Buffer): PictureSize | null {
  let exif: Buffer | null = null
  for (let at = 2; at < bytes.length; ) {
    const marker = bytes[at] === 0xff ? (bytes[at + 1] ?? 0) : 0
    // Between two segments there may be padding, and marks that stand alone.
    if (marker === 0 || marker === 0xff || isAlone(marker)) {
      at += isAlone(marker) ? 2 : 1
      continue
    }
    if (isFrame(marker)) {
      const size = { width: bytes.readUInt16BE(at + 7), height: bytes.readUInt16BE(at + 5) }
      return exif ? turnedBy(exif, size) : size
    }
    const end = at + 2 + bytes.readUInt16BE(at + 2)
    if (marker === 0xe1 && bytes.toString('latin1', at + 4, at + 10) === EXIF) {
      exif ??= bytes.subarray(at + 10, end)
    }
    at = end
  }
  return null
}

/** The segments that begin a picture; three of the same row hold tables. */
function isFrame(marker: number): boolean {
  return marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker)
}

const isAlone = (marker: number) => marker === 1 || (marker >= 0xd0 && marker <= 0xd9)

const ORIENTATION = 0x0112
/** From the fifth on, a picture lies on its side. */
const SIDEWAYS = [5, 6, 7, 8]

/** What a camera noted of how it was held. */
function turnedBy(exif: Buffer, size: PictureSize): PictureSize {
  const little = exif.toString('latin1', 0, 2) === 'II'
  const short = (at: number) => (little ? exif.readUInt16LE(at) : exif.readUInt16BE(at))
  try {
    const notes = little ? exif.readUInt32LE(4) : exif.readUInt32BE(4)
    for (let i = 0; i < short(notes); i++) {
      const at = notes + 2 + i * 12
      if (short(at) === ORIENTATION) return SIDEWAYS.includes(short(at + 8)) ? turned(size) : size
    }
  } catch {
    // Damaged notes say nothing; the picture is shown all the same.
  }
  return size
}

function turned({ width, height }: PictureSize): PictureSize {
  return { width: height, height: width }
}

function gif(bytes: Buffer): PictureSize {
  const screen = { width: bytes.readUInt16LE(6), height: bytes.readUInt16LE(8) }
  const [first] = gifFrames(bytes)
  // A first frame that doesn't fit on it makes the screen larger.
  return first && (first.width > screen.width || first.height > screen.height) ? first : screen
}

/** Each picture of a film. One that isn't whole ends it. */
export function* gifFrames(bytes: Buffer): Generator<PictureSize> {
  const colours = (flags = 0) => (flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0)
  let at = 13 + colours(bytes[10])
  while (at + 10 < bytes.length) {
    const isFrame = bytes[at] === 0x2c
    if (!isFrame && bytes[at] !== 0x21) return
    if (isFrame) yield { width: bytes.readUInt16LE(at + 5), height: bytes.readUInt16LE(at + 7) }
    at += isFrame ? 11 + colours(bytes[at + 9]) : 2
    // What follows comes in blocks, each after its length.
    while (bytes[at]) at += 1 + (bytes[at] ?? 0)
    at++
  }
}

function webp(bytes: Buffer): PictureSize | null {
  switch (nameAt(bytes, 12)) {
    case 'VP8X':
      return { width: bytes.readUIntLE(24, 3) + 1, height: bytes.readUIntLE(27, 3) + 1 }
    case 'VP8L': {
      const both = bytes.readUInt32LE(21)
      return { width: (both & 0x3fff) + 1, height: ((both >>> 14) & 0x3fff) + 1 }
    }
    case 'VP8 ':
      return { width: bytes.readUInt16LE(26) & 0x3fff, height: bytes.readUInt16LE(28) & 0x3fff }
    default:
      return null
  }
}

function bmp(bytes: Buffer): PictureSize {
  // The oldest kind has a short head.
  if (bytes.readUInt32LE(14) === 12) {
    return { width: bytes.readUInt16LE(18), height: bytes.readUInt16LE(20) }
  }
  // A height below zero says that the first row is the uppermost.
  return { width: bytes.readInt32LE(18), height: Math.abs(bytes.readInt32LE(22)) }
}

/** The pictures in an icon that are files of their own. */
export function* iconPictures(bytes: Buffer): Generator<PictureSize> {
  const end = Math.min(bytes.length, 6 + 16 * bytes.readUInt16LE(4))
  for (let at = 6; at + 16 <= end; at += 16) {
    const from = bytes.readUInt32LE(at + 12)
    if (from + 24 > bytes.length || nameAt(bytes, from) !== '\x89PNG') continue
    yield { width: bytes.readUInt32BE(from + 16), height: bytes.readUInt32BE(from + 20) }
  }
}

/** An icon holds one picture in several sizes. Browsers show the largest. */
function ico(bytes: Buffer): PictureSize {
  let largest = { width: 0, height: 0 }
  for (let i = 0; i < bytes.readUInt16LE(4); i++) {
    const at = 6 + i * 16
    const size = { width: bytes.readUInt8(at) || 256, height: bytes.readUInt8(at + 1) || 256 }
    if (size.width * size.height > largest.width * largest.height) largest = size
  }
  return largest
}

function nameAt(bytes: Buffer, at: number): string {
  return bytes.toString('latin1', at, at + 4)
}
