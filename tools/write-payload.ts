import { createPublicKey } from 'node:crypto'
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { keyIdOf, sign, verify } from '../desktop/update/signing.ts'
import { TRUSTED_KEYS } from '../desktop/update/trusted-keys.ts'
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
    mkdirSync(dirname(file), { recursive: true })
    writeFileSync(file, bytes)
    const size = (bytes.length / 1024 / 1024).toFixed(1)
    console.log(`\n  ${file}: Quorvell ${version}, ${files.length} files, ${size} MB`)
    const trusted = verify(header, TRUSTED_KEYS)
    if (!trusted.ok) {
      console.log(
        `  No app will take it: ${trusted.error}. Its entry in desktop/update/trusted-keys.ts would be`,
      )
      console.log(`  ${entryFor(key)}`)
    }
  } finally {
    rmSync(folder, { recursive: true, force: true })
  }
}

function entryFor(privateKey: string): string {
  const publicKey = createPublicKey(privateKey)
  const base64 = publicKey.export({ type: 'spki', format: 'der' }).toString('base64')
  const today = new Date().toISOString().slice(0, 10)
  return `key('${keyIdOf(publicKey)}', '${today}', '${base64}'),`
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
