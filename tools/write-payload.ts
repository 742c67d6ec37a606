import { createPublicKey } from 'node:crypto'
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { env } from 'node:process'
import { trustedKeysFor } from '../desktop/update/self-check.ts'
import { sign, verify } from '../desktop/update/signing.ts'
import { replaceFile } from '../ground/files/replace-file.ts'
import { text } from '../ground/input/read.ts'
import { type PayloadFile, pack, unpack } from '../ground/payload.ts'
import { assemble, manifest } from './program.mjs'

export async function writePayload(version: string, keyFile: string, file: string): Promise<void> {
  const key = readFileSync(keyFile, 'utf8')
  const folder = mkdtempSync(join(tmpdir(), 'payload-'))
  try {
    await assemble(folder, version)
    const files = filesIn(folder)
    const { bytes, header } = pack(files, {
      version,
      // To be raised when these scripts need more of the installed program, such as a newer Node.
      shell: text(manifest().oldestShell),
      sign: (made) => sign(made, key),
    })
    // What no app could unpack must not be published.
    unpack(bytes)
    const own = await trustedKeysFor(join(folder, 'desktop'))
    if (!verify(header, own).ok) throw new Error(untrusted(key))
    mkdirSync(dirname(file), { recursive: true })
    // A service may offer what is there at any moment.
    replaceFile(file, bytes, { suffix: '.part' })
    const size = (bytes.length / 1024 / 1024).toFixed(1)
    console.log(`\n  ${file}: Quorvell ${version}, ${files.length} files, ${size} MB`)
  } finally {
    rmSync(folder, { recursive: true, force: true })
  }
}

function untrusted(privateKey: string): string {
  const publicKey = createPublicKey(privateKey).export({ type: 'spki', format: 'der' })
  const today = new Date().toISOString().slice(0, 10)
  const named = env.QUORVELL_UPDATE_KEYS ? `${env.QUORVELL_UPDATE_KEYS},` : ''
  return `No update was written: the version in it doesn’t trust the key that signs it, so an app that took it could never take another one. Set this, best in the settings of your service, and try again:

  QUORVELL_UPDATE_KEYS=${named}${today}:${publicKey.toString('base64')}`
}

export function filesIn(folder: string): PayloadFile[] {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name))
    .sort()
    .map((file) => ({
      path: file.slice(folder.length + 1).replaceAll('\\', '/'),
      bytes: readFileSync(file),
    }))
}
