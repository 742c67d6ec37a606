// The one key under which the public service keeps its private files, and what a text looks like that was
// sealed with it. It protects every copy that leaves the machine, and a file that somebody changed doesn't open.
import { constants } from 'node:buffer'
import { createCipheriv, createDecipheriv, type DecipherGCM, randomBytes } from 'node:crypto'
import { mkdirSync } from 'node:fs'
import { dirname } from 'node:path'
import { env } from 'node:process'
import { replaceFile } from '../files/replace-file.ts'
import { readSettings } from '../files/settings-file.ts'
import { text, type Untrusted } from '../input/read.ts'
import { reasonOf } from '../input/reason.ts'

export const KEY_BYTES = 32
export const IV_BYTES = 12
const TAG_BYTES = 16
const CIPHER = 'aes-256-gcm'
const VERSION = 'v1'

export interface LoadedKey {
  secrets: Secrets
  /** Where it came from, for the operator's eyes; never the key. */
  where: string
  /** Whether this very start made it. */
  made: boolean
}

export class Secrets {
  private readonly key: Buffer

  constructor(key: Buffer) {
    if (!Buffer.isBuffer(key) || key.length !== KEY_BYTES) {
      throw new Error(`an account key must be ${KEY_BYTES} bytes`)
    }
    this.key = key
  }

  /** A key that nothing keeps: what it seals is gone with the process. */
  static ephemeral(): Secrets {
    return new Secrets(randomBytes(KEY_BYTES))
  }

  /** Finds the key, or makes one where there has never been any. A key that can't be used is never replaced. */
  static load(file: string): LoadedKey {
    const given = env.QUORVELL_ACCOUNT_KEY
    if (given) {
      const key = Buffer.from(given, 'base64')
      if (key.length !== KEY_BYTES) {
        throw new Error(
          `QUORVELL_ACCOUNT_KEY must be ${KEY_BYTES} bytes of base64 — make one with: node -p "require('crypto').randomBytes(${KEY_BYTES}).toString('base64')"`,
        )
      }
      const where = 'the QUORVELL_ACCOUNT_KEY environment variable'
      return { secrets: new Secrets(key), where, made: false }
    }
    const kept = readKey(file)
    return { secrets: new Secrets(kept ?? makeKey(file)), where: file, made: kept === null }
  }

  encrypt(plain: string | Buffer): string {
    return this.encryptParts([plain]).toString('latin1')
  }

  /** The same for a text that comes in pieces and goes into a file, so that a large one is never a single text. */
  encryptParts(pieces: Iterable<string | Buffer>): Buffer {
    const iv = randomBytes(IV_BYTES)
    const cipher = createCipheriv(CIPHER, this.key, iv)
    const sealed: Buffer[] = []
    for (const piece of pieces) {
      sealed.push(typeof piece === 'string' ? cipher.update(piece, 'utf8') : cipher.update(piece))
    }
    sealed.push(cipher.final())
    const start = `${VERSION}.${base64(iv)}.${base64(cipher.getAuthTag())}.`
    return inBase64(start, Buffer.concat(sealed))
  }

  /** The text inside. Nothing is given out before the whole has proved to be unchanged. */
  decrypt(value: string): string {
    const [version, iv = '', tag = '', sealed = '', ...more] = value.split('.')
    if (version !== VERSION || more.length > 0 || value.split('.').length !== 4) {
      throw new Error('not an encrypted value')
    }
    const decipher = this.decipher(iv, tag)
    const plain = [decipher.update(Buffer.from(sealed, 'base64')), decipher.final()]
    return Buffer.concat(plain).toString('utf8')
  }

  /** For a text that is opened in pieces. Only its end proves that they are unchanged. */
  decipher(iv: string, tag: string): DecipherGCM {
    const options = { authTagLength: TAG_BYTES }
    const decipher = createDecipheriv(CIPHER, this.key, Buffer.from(iv, 'base64'), options)
    return decipher.setAuthTag(Buffer.from(tag, 'base64'))
  }

  /** The key itself, for the thread that writes large files. Never logged, never sent anywhere else. */
  forWriter(): Uint8Array {
    return new Uint8Array(this.key)
  }
}

const base64 = (bytes: Buffer) => bytes.toString('base64')

/** In bytes. Three become four signs, so only the last run may end within three. */
const RUN = 3 * 1024 * 1024

function inBase64(start: string, bytes: Buffer): Buffer {
  const length = start.length + 4 * Math.ceil(bytes.length / 3)
  // Reading takes it in as one text, and what can't be read again must not replace what can.
  if (length > constants.MAX_STRING_LENGTH) throw new Error('it is too large to be opened again')
  const text = Buffer.allocUnsafe(length)
  let end = text.write(start, 'latin1')
  for (let at = 0; at < bytes.length; at += RUN) {
    end += text.write(bytes.toString('base64', at, at + RUN), end, 'latin1')
  }
  return text
}

/** Whether a file holds an encrypted value, or plain JSON from somebody's hand. Its form alone tells. */
export function looksEncrypted(value: unknown): value is string {
  return (
    typeof value === 'string' && value.startsWith(`${VERSION}.`) && value.split('.').length === 4
  )
}

/** Null only where there is no file. */
function readKey(file: string): Buffer | null {
  let held: Untrusted | null
  try {
    held = readSettings(file)
  } catch (fault) {
    throw new Error(
      `${file} isn't readable (${reasonOf(fault)}). Without it the accounts can't be opened — restore it from wherever you keep it rather than deleting it.`,
    )
  }
  if (!held) return null
  const key = Buffer.from(text(held.key), 'base64')
  if (key.length !== KEY_BYTES) throw new Error(`${file} doesn't contain a ${KEY_BYTES}-byte key.`)
  return key
}

function makeKey(file: string): Buffer {
  const key = randomBytes(KEY_BYTES)
  const held = { version: 1, created: new Date().toISOString(), key: base64(key) }
  mkdirSync(dirname(file), { recursive: true })
  // On the disk before anything is sealed with it: a power cut must not leave accounts that nothing opens.
  replaceFile(file, JSON.stringify(held, null, 2), { mode: 0o600 })
  return key
}
