// The app's icon and the picture beside the setup program's words, as Windows wants them: plain pixels.
import { chromium } from 'playwright-core'
import { findChromium } from '../chromium.mjs'

/** Of the icon. The largest is kept as a PNG; of the others, some programs understand nothing but pixels. */
const SIZES = [16, 24, 32, 48, 64, 256]
const PACKED = 256
/** As large as on a screen that shows everything twice as big. */
const BESIDE = { width: 328, height: 628 }

/**
 * Both are whole files, an .ico and a .bmp, with their headers.
 */
export interface Pictures {
  icon: Buffer
  beside: Buffer
}

/** From the icon's drawing. */
export async function windowsPictures(svg: string): Promise<Pictures> {
  const executablePath = findChromium()
  if (!executablePath) throw new Error('There is no Chromium on this machine.')
  const browser = await chromium.launch({ executablePath })
  const page = await browser.newPage()
  // Draws in the page and brings the bytes back as base64, since evaluate returns only what can be
  // serialized. With `packed` they are a PNG, else four bytes a pixel, red first and from the top
  // down.
  const draw = async (drawing: string, width: number, height: number, packed = false) => {
    const drawn = await page.evaluate<string>(`(async () => {
      const image = new Image(${width}, ${height})
      image.src = ${JSON.stringify(addressOf(drawing))}
      await image.decode()
      const canvas = new OffscreenCanvas(${width}, ${height})
      const pen = canvas.getContext('2d')
      pen.drawImage(image, 0, 0, ${width}, ${height})
      const bytes = ${packed}
        ? new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer())
        : pen.getImageData(0, 0, ${width}, ${height}).data
      return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''))
    })()`)
    return Buffer.from(drawn, 'base64')
  }
  try {
    const pictures: Buffer[] = []
    for (const size of SIZES) {
      const drawn = await draw(svg, size, size, size === PACKED)
      // Its height counts the mask, which is empty.
      const mask = Buffer.alloc(Math.ceil(size / 32) * 4 * size)
      // The mask has one bit a pixel, its rows filled up to four bytes: at 48 pixels that is 8
      // bytes a row, 384 in all. The header then says 96 rows, though only 48 hold colour.
      const whole = () => Buffer.concat([pixels(drawn, size, size * 2), mask])
      pictures.push(size === PACKED ? drawn : whole())
    }
    const { width, height } = BESIDE
    // The drawing measures 164 by 314, so it is scaled to exactly twice its size.
    const beside = pixels(await draw(besideOf(svg), width, height), width, height)
    return { icon: iconOf(pictures), beside: bitmapOf(beside) }
  } finally {
    // Also after a drawing that failed, or the browser would go on running.
    await browser.close()
  }
}

/**
 * The encoding is needed: a bare `#`, as in a colour, would end the address there.
 */
const addressOf = (svg: string) => `data:image/svg+xml,${encodeURIComponent(svg)}`

/**
 * The icon is put in as a data address, because an SVG that is shown as an image loads nothing
 * from outside. Encoded, it holds no double quote that could end the attribute.
 */
const besideOf = (
  icon: string,
) => `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 164 314" width="164" height="314">
<radialGradient id="lamp" cy=".3" r=".8"><stop stop-color="#2f2838"/><stop offset="1" stop-color="#15121c"/></radialGradient>
<rect width="164" height="314" fill="url(#lamp)"/><image href="${addressOf(icon)}" x="34" y="62" width="96" height="96"/></svg>`

/**
 * The length in bytes of the header that Windows calls BITMAPINFOHEADER.
 */
const HEADER = 40

/** From the bottom up, and blue first. */
function pixels(drawn: Buffer, width: number, height: number): Buffer {
  // At four bytes a pixel each row is a multiple of four, as the format asks, so no filling is
  // needed.
  const row = width * 4
  const header = Buffer.alloc(HEADER)
  header.writeUInt32LE(HEADER, 0)
  header.writeInt32LE(width, 4)
  // A positive height means that the lowest row comes first.
  header.writeInt32LE(height, 8)
  header.writeUInt16LE(1, 12)
  header.writeUInt16LE(32, 14)
  const rows: Buffer[] = []
  for (let start = 0; start < drawn.length; start += row) {
    // Buffer.from copies the row, so that turning the colours round leaves `drawn` alone.
    const line = Buffer.from(drawn.subarray(start, start + row))
    // Swaps red and blue in place, since subarray shares its memory with `line`. The fourth byte,
    // the opacity, stays where it is.
    for (let at = 0; at < row; at += 4) line.subarray(at, at + 3).reverse()
    rows.unshift(line)
  }
  return Buffer.concat([header, ...rows])
}

function bitmapOf(picture: Buffer): Buffer {
  const head = Buffer.alloc(14)
  head.write('BM')
  head.writeUInt32LE(head.length + picture.length, 2)
  // Where the pixels begin: 14 + 40 = 54.
  head.writeUInt32LE(head.length + HEADER, 10)
  return Buffer.concat([head, picture])
}

function iconOf(pictures: Buffer[]): Buffer {
  const ENTRY = 16
  // Six bytes and then 16 for each picture: with six pictures the first one starts at 102.
  const head = Buffer.alloc(6 + ENTRY * pictures.length)
  head.writeUInt16LE(1, 2)
  head.writeUInt16LE(pictures.length, 4)
  let at = head.length
  for (const [place, picture] of pictures.entries()) {
    const entry = 6 + ENTRY * place
    // 0 stands for 256.
    const size = (SIZES[place] ?? 0) % 256
    // Width and height have one byte each, which ends at 255. The pictures must come in the order
    // of SIZES, because the size is looked up by place.
    head.set([size, size], entry)
    head.writeUInt16LE(1, entry + 4)
    head.writeUInt16LE(32, entry + 6)
    head.writeUInt32LE(picture.length, entry + 8)
    // Counted from the start of the file, so `at` grows by the length of each picture, in the
    // order in which they are joined below.
    head.writeUInt32LE(at, entry + 12)
    at += picture.length
  }
  return Buffer.concat([head, ...pictures])
}
