// Who built an update. Its header lists every file's hash, so one signature over the header covers them all. It is
// made over one fixed way to write the header down: a header is read from a download as well as from an unpacked
// folder, where its lines are broken otherwise.
import {
  createHash,
  createPrivateKey,
  createPublicKey,
  type KeyObject,
  sign as signBytes,
  verify as verifyBytes,
} from 'node:crypto'
import { isRecord, record, text } from '../../ground/input/read.ts'
import type { TrustedKey } from './trusted-keys.ts'

export const ALG = 'ed25519'

export interface Signature {
  alg: typeof ALG
  keyId: string
  /** In base64. */
  value: string
}

/** JSON without blanks, every record's members in the order of their names. */
export function canonical(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(canonical).join(',')}]`
  if (!isRecord(value)) return JSON.stringify(value) ?? 'null'
  const members = Object.keys(value)
    .filter((name) => value[name] !== undefined)
    .sort()
    .map((name) => `${JSON.stringify(name)}:${canonical(value[name])}`)
  return `{${members.join(',')}}`
}

/** Signs the header itself. Only the tool that builds updates does; no app holds a key for it. */
export function sign<Header extends object>(
  header: Header,
  privateKeyPem: string,
): Header & { signature: Signature } {
  const key = createPrivateKey(privateKeyPem)
  const value = signBytes(null, signedBytes(header), key).toString('base64')
  const signature: Signature = { alg: ALG, keyId: keyIdOf(createPublicKey(key)), value }
  return Object.assign(header, { signature })
}

export function verify(
  header: unknown,
  trustedKeys: readonly TrustedKey[],
): { ok: true; keyId: string } | { ok: false; error: string } {
  const { signature } = record(header)
  if (!isRecord(signature)) return { ok: false, error: 'it is not signed' }
  if (signature.alg !== ALG) {
    const alg = text(signature.alg, 20)
    return { ok: false, error: `it is signed a way this version does not accept (${alg})` }
  }
  const key = trustedKeys.find(({ id }) => id === signature.keyId)
  if (!key) return { ok: false, error: 'it was signed by a key this app does not trust' }
  if (!matches(header, text(signature.value), key)) {
    return { ok: false, error: 'its signature does not match its contents' }
  }
  return { ok: true, keyId: key.id }
}

export function keyIdOf(publicKey: string | KeyObject): string {
  const key = typeof publicKey === 'string' ? createPublicKey(publicKey) : publicKey
  const der = key.export({ type: 'spki', format: 'der' })
  return createHash('sha256').update(der).digest('hex').slice(0, 16)
}

function matches(header: unknown, value: string, { publicKey }: TrustedKey): boolean {
  try {
    return verifyBytes(null, signedBytes(header), publicKey, Buffer.from(value, 'base64'))
  } catch {
    // An unreadable key or signature, or a header nested so deeply that it can't be walked.
    return false
  }
}

function signedBytes(header: unknown): Buffer {
  const { signature: _, ...signed } = record(header)
  return Buffer.from(canonical(signed))
}
