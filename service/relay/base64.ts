import { setImmediate as nextTurn } from 'node:timers/promises'

/** Characters that are decoded at once: few, so that no table waits for it. A multiple of four, as base64 is read. */
const PIECE = 512 * 1024

/** Null for what isn't base64: the decoder itself leaves out what it can't read. */
export async function fromBase64(text: Buffer): Promise<Buffer | null> {
  const padding = text.subarray(-2).toString('latin1').split('=').length - 1
  const bytes = Buffer.allocUnsafe(Math.floor(((text.length - padding) * 3) / 4))
  let size = 0
  for (let at = 0; at < text.length; at += PIECE) {
    if (at > 0) await nextTurn()
    size += bytes.write(text.toString('latin1', at, at + PIECE), size, 'base64')
  }
  return size === bytes.length ? bytes : null
}
