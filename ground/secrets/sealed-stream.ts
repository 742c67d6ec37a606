// A large sealed file, opened piece by piece: whoever takes it in slowly, or not at all, keeps no more than a piece of
// it in memory.
import { open } from 'node:fs/promises'
import { Readable } from 'node:stream'
import type { Secrets } from './secrets.ts'

/** The version, what the key was used with, and the proof that nothing was changed. */
const START = /^v1\.([\w+/=]+)\.([\w+/=]+)\./

/**
 * The text inside; of a file that isn't sealed, the file itself. That it is unchanged turns out at its end, so somebody
 * has to have opened it whole before.
 */
export function openSealed(path: string, secrets: Secrets): Readable {
  return Readable.from(piecesOf(path, secrets), { objectMode: false })
}

async function* piecesOf(path: string, secrets: Secrets): AsyncGenerator<Buffer> {
  const file = await open(path)
  try {
    const head = Buffer.alloc(100)
    const { bytesRead } = await file.read(head, 0, head.length, 0)
    const sealed = START.exec(head.toString('latin1', 0, bytesRead))
    const pieces = file.createReadStream({ start: sealed?.[0].length ?? 0, autoClose: false })
    if (!sealed) return yield* pieces
    const [, iv = '', tag = ''] = sealed
    const decipher = secrets.decipher(iv, tag)
    let left = ''
    for await (const piece of pieces) {
      const text = left + piece.toString('latin1')
      // Four signs are three bytes.
      const whole = text.length - (text.length % 4)
      left = text.slice(whole)
      yield decipher.update(text.slice(0, whole), 'base64')
    }
    yield Buffer.concat([decipher.update(left, 'base64'), decipher.final()])
  } finally {
    await file.close()
  }
}
