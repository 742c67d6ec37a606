// What a picture is, by its leading bytes. Its name and the type that came with it say nothing.

export interface ImageType {
  ext: string
  type: string
}

export interface PictureSize {
  width: number
  height: number
}

interface Signature {
  /** The bytes must be more than these. */
  longerThan: number
  fits(bytes: Buffer): boolean
}

/** What browsers draw. The first that fits counts. */
const SIGNATURES: (ImageType & Signature)[] = [
  {
    ext: 'png',
    type: 'image/png',
    longerThan: 8,
    fits: (bytes) => bytes[0] === 0x89 && reads(bytes, 1, 'PNG'),
  },
  {
    ext: 'jpg',
    type: 'image/jpeg',
    longerThan: 3,
    fits: (bytes) => reads(bytes, 0, '\xff\xd8\xff'),
  },
  { ext: 'gif', type: 'image/gif', longerThan: 6, fits: (bytes) => reads(bytes, 0, 'GIF8') },
  {
    ext: 'webp',
    type: 'image/webp',
    longerThan: 12,
    fits: (bytes) => reads(bytes, 0, 'RIFF') && reads(bytes, 8, 'WEBP'),
  },
  {
    ext: 'avif',
    type: 'image/avif',
    longerThan: 12,
    fits: (bytes) => isContainerOf(bytes, ['avif', 'avis']),
  },
  { ext: 'bmp', type: 'image/bmp', longerThan: 14, fits: (bytes) => reads(bytes, 0, 'BM') },
  {
    ext: 'ico',
    type: 'image/x-icon',
    longerThan: 6,
    fits: (bytes) => reads(bytes, 0, '\x00\x00\x01\x00') && (bytes[4] ?? 0) > 0,
  },
]

const HEIC_BRANDS = ['heic', 'heix', 'hevc', 'mif1', 'msf1', 'heim', 'heis']

/** Pictures that people do send, each with what to do instead. The loosest test comes last. */
const UNSUPPORTED: (Signature & { because: string })[] = [
  {
    longerThan: 12,
    fits: (bytes) => isContainerOf(bytes, HEIC_BRANDS),
    because:
      'That’s an HEIC photo — the format iPhones use, which most browsers can’t display. On the iPhone: Settings → Camera → Formats → Most Compatible, then take it again. Or open it on a computer and export it as JPEG.',
  },
  {
    longerThan: 4,
    fits: (bytes) =>
      (reads(bytes, 0, 'II') || reads(bytes, 0, 'MM')) && (bytes[2] === 42 || bytes[3] === 42),
    because:
      'That’s a TIFF. Browsers won’t draw one, so your players would see nothing — export it as PNG or JPEG.',
  },
  {
    longerThan: 4,
    fits: (bytes) => reads(bytes, 0, '%PDF'),
    because: 'That’s a PDF, not an image. Export the page you want as PNG or JPEG and send that.',
  },
  {
    longerThan: 4,
    fits: (bytes) => reads(bytes, 0, 'PK') || reads(bytes, 0, '\x1f\x8b'),
    because: 'That looks like a zip or an archive. Unpack it and send the image inside.',
  },
  {
    longerThan: 0,
    fits: isSvg,
    because:
      'SVG isn’t accepted. It looks like an image format but it’s a document that can carry scripts, and anything we serve from this address runs with your players’ session. Open it in your drawing program and export a PNG.',
  },
]

const NO_IMAGE =
  'That file isn’t an image we can show. PNG, JPEG, GIF, WebP, AVIF, BMP and ICO all work; if you have something else, export it as PNG.'

export const EXTENSIONS = SIGNATURES.map(({ ext }) => ext)

export function identify(bytes: Buffer): ImageType | null {
  const found = SIGNATURES.find((signature) => matches(signature, bytes))
  return found ? { ext: found.ext, type: found.type } : null
}

/** What a picture kept under this name is served as; its ending was made from its bytes. */
export function typeOfFile(name: string): string | null {
  return SIGNATURES.find(({ ext }) => name.endsWith(`.${ext}`))?.type ?? null
}

/** For bytes that `identify` doesn't know. */
export function whyRefused(bytes: Buffer): string {
  return UNSUPPORTED.find((signature) => matches(signature, bytes))?.because ?? NO_IMAGE
}

function matches({ longerThan, fits }: Signature, bytes: Buffer): boolean {
  return bytes.length > longerThan && fits(bytes)
}

function reads(bytes: Buffer, at: number, text: string): boolean {
  return bytes.toString('latin1', at, at + text.length) === text
}

function isContainerOf(bytes: Buffer, brands: string[]): boolean {
  return reads(bytes, 4, 'ftyp') && brands.some((brand) => reads(bytes, 8, brand))
}

function isSvg(bytes: Buffer): boolean {
  const start = bytes.toString('latin1', 0, 1024).trim().toLowerCase()
  return start.startsWith('<svg') || (start.startsWith('<?xml') && start.includes('<svg'))
}
