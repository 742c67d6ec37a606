import { createHash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { fileFacts } from './file-facts.ts'

/** Digested in a fraction of a millisecond. Between two stretches the tables on this server go on. */
const STRETCH = 256 * 1024

/** The SHA-256 of a whole file, in hexadecimal digits. An installer has a hundred megabytes. */
export const sha256: (path: string) => Promise<string> = fileFacts(async (path) => {
  const hash = createHash('sha256')
  for await (const bytes of createReadStream(path, { highWaterMark: STRETCH })) hash.update(bytes)
  return hash.digest('hex')
})
