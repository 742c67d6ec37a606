// An AVIF is a file of boxes: some say what is in it, and others hold that.
import type { PictureSize } from './image-types.ts'

interface Box {
  name: string
  inside: Buffer
}

/** Boxes, or pieces of pictures. A small file can name billions of them, and all tables would wait while they are read. */
const MOST_PARTS = 10_000

/** A file of boxes that hold boxes. One that isn't whole ends the list. */
function* boxesIn(bytes: Buffer): Generator<Box> {
  let left = MOST_PARTS
  for (let at = 0; at + 8 <= bytes.length; ) {
    const said = bytes.readUInt32BE(at)
    const isLong = said === 1 && at + 16 <= bytes.length
    // The last may say nothing of its length.
    const length = isLong ? Number(bytes.readBigUInt64BE(at + 8)) : said || bytes.length - at
    const head = isLong ? 16 : 8
    if (length < head || at + length > bytes.length) return
    if (left-- === 0) throw new RangeError('It holds too many boxes.')
    const name = bytes.toString('latin1', at + 4, at + 8)
    yield { name, inside: bytes.subarray(at + head, at + length) }
    at += length
  }
}

function boxIn(bytes: Buffer, name: string): Buffer {
  for (const box of boxesIn(bytes)) if (box.name === name) return box.inside
  throw new RangeError(`There is no ${name}.`)
}

/** What the file holds. Version and flags come first. */
const contentsOf = (bytes: Buffer) => boxIn(bytes, 'meta').subarray(4)

/** How large it says that it is. Reading past its end throws. */
export function avif(bytes: Buffer): PictureSize | null {
  const meta = contentsOf(bytes)
  const properties = boxIn(meta, 'iprp')
  const own = ownProperties(boxIn(properties, 'ipma'), shownItem(boxIn(meta, 'pitm')))
  let size: PictureSize | null = null
  let sideways = false
  let place = 0
  for (const { name, inside } of boxesIn(boxIn(properties, 'ipco'))) {
    place++
    if (!own.has(place)) continue
    if (name === 'ispe') size = { width: inside.readUInt32BE(4), height: inside.readUInt32BE(8) }
    // In quarters of a turn.
    if (name === 'irot') sideways = inside.readUInt8(0) % 2 === 1
  }
  return size && sideways ? { width: size.height, height: size.width } : size
}

/** Beside the picture that is shown, a file may hold its transparency and a small copy. */
function shownItem(pitm: Buffer): number {
  return pitm.readUInt8(0) === 0 ? pitm.readUInt16BE(4) : pitm.readUInt32BE(4)
}

/** Places in the list of properties, counted from 1. */
function ownProperties(ipma: Buffer, item: number): Set<number> {
  const idLength = ipma.readUInt8(0) === 0 ? 2 : 4
  const placeLength = ipma.readUInt8(3) % 2 === 1 ? 2 : 1
  // The highest bit isn't part of the place.
  const mask = placeLength === 2 ? 0x7fff : 0x7f
  let at = 8
  for (let left = ipma.readUInt32BE(4); left > 0; left--) {
    const id = ipma.readUIntBE(at, idLength)
    const count = ipma.readUInt8(at + idLength)
    const first = at + idLength + 1
    at = first + count * placeLength
    if (id !== item) continue
    const places = Array.from({ length: count }, (_, i) => first + i * placeLength)
    return new Set(places.map((place) => ipma.readUIntBE(place, placeLength) & mask))
  }
  return new Set()
}

/** More than a large photo is put together from. */
const MOST_FRAMES = 1000

/**
 * The pictures that are really in it: browsers work them out whole, however small the file says that it is. Throws
 * where that can't be told, as of a film.
 */
export function* avifFrames(bytes: Buffer): Generator<PictureSize> {
  for (const { name } of boxesIn(bytes)) if (name === 'moov') throw new RangeError('It is a film.')
  const meta = contentsOf(bytes)
  const pictures = picturesAmong(boxIn(meta, 'iinf'))
  let left = MOST_FRAMES
  for (const { id, data } of itemsIn(bytes, meta)) {
    if (!pictures.has(id)) continue
    for (const frame of framesIn(data)) {
      if (left-- === 0) throw new RangeError('It holds too many pictures.')
      yield frame
    }
  }
}

/** The numbers of the items that are pictures, and not notes about one. */
function picturesAmong(iinf: Buffer): Set<number> {
  const pictures = new Set<number>()
  for (const { inside } of boxesIn(iinf.subarray(iinf.readUInt8(0) === 0 ? 6 : 8))) {
    const isShort = inside.readUInt8(0) < 3
    const at = isShort ? 8 : 10
    const id = isShort ? inside.readUInt16BE(4) : inside.readUInt32BE(4)
    if (inside.toString('latin1', at, at + 4) === 'av01') pictures.add(id)
  }
  return pictures
}

/** Each item with its bytes, which may lie in pieces anywhere in the file, but never twice. */
function* itemsIn(bytes: Buffer, meta: Buffer): Generator<{ id: number; data: Buffer }> {
  const iloc = boxIn(meta, 'iloc')
  const idat = [...boxesIn(meta)].find(({ name }) => name === 'idat')?.inside
  let left = bytes.length
  let more = MOST_PARTS
  let at = 6
  const next = (length: number) => {
    at += length
    if (length === 8) return Number(iloc.readBigUInt64BE(at - 8))
    return length === 0 ? 0 : iloc.readUIntBE(at - length, length)
  }
  const version = iloc.readUInt8(0)
  const [offsets, bases] = [iloc.readUInt8(4), iloc.readUInt8(5)]
  const idLength = version < 2 ? 2 : 4
  for (let items = next(idLength); items > 0; items--) {
    const id = next(idLength)
    const isInside = version > 0 && next(2) % 16 === 1
    next(2)
    const from = (isInside && idat) || bytes
    const base = next(bases >> 4)
    const pieces: Buffer[] = []
    for (let count = next(2); count > 0; count--) {
      if (version > 0) next(bases % 16)
      const start = base + next(offsets >> 4)
      const length = next(offsets % 16)
      const piece = from.subarray(start, length ? start + length : undefined)
      left -= piece.length
      if (left < 0) throw new RangeError('Its pieces overlap.')
      if (more-- === 0) throw new RangeError('It lies in too many pieces.')
      pieces.push(piece)
    }
    yield { id, data: Buffer.concat(pieces) }
  }
}

const SEQUENCE = 1

/** The sizes that a picture's own data names: one, unless somebody hides another behind it. */
function* framesIn(data: Buffer): Generator<PictureSize> {
  for (let at = 0; at < data.length; ) {
    const head = data.readUInt8(at)
    at += head & 4 ? 2 : 1
    let length = data.length - at
    if (head & 2) {
      length = 0
      // Seven bits in each byte, the lowest first; the eighth says that more follow.
      for (let place = 0, more = true; more; place++) {
        const byte = data.readUInt8(at++)
        length += (byte & 0x7f) * 128 ** place
        more = byte > 0x7f
      }
    }
    if (((head >> 3) & 15) === SEQUENCE) yield frameOf(data.subarray(at, at + length))
    at += length
  }
}

function frameOf(sequence: Buffer): PictureSize {
  const bits = Array.from(sequence.subarray(0, 100), (byte) => byte.toString(2).padStart(8, '0'))
  const text = bits.join('')
  let at = 0
  const next = (count: number) => {
    at += count
    if (at > text.length) throw new RangeError('It ends too early.')
    return Number.parseInt(text.slice(at - count, at), 2)
  }
  next(4)
  const isStill = next(1) === 1
  if (isStill) next(5)
  else {
    if (next(1) === 1) skipTiming(next)
    const delays = next(1) === 1
    for (let points = next(5); points >= 0; points--) {
      next(12)
      if (next(5) > 7) next(1)
      if (delays && next(1) === 1) next(4)
    }
  }
  const [width, height] = [next(4) + 1, next(4) + 1]
  return { width: next(width) + 1, height: next(height) + 1 }
}

/** How fast a film runs, which some programs write into a single picture too. */
function skipTiming(next: (count: number) => number): void {
  next(32)
  next(32)
  if (next(1) === 1) {
    let length = 0
    while (next(1) === 0) length++
    next(length)
  }
  if (next(1) === 1) throw new RangeError('It is part of a film.')
}
