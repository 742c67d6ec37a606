import { createHash } from 'node:crypto'

export interface TrustedKey {
  /** See `keyIdOf`. */
  id: string
  added: string
  /** PEM */
  publicKey: string
}

/** Those of whoever runs a service, as their settings name them. Replaced when the app is built. */
const NAMED = process.env.QUORVELL_UPDATE_KEYS ?? ''

/**
 * Whose updates an app takes. Keys are added, never swapped: a copy learns of a new one only through an update signed
 * by one that it trusts already. An old one goes once nobody can still run a version whose next update needs it.
 */
export const TRUSTED_KEYS: readonly TrustedKey[] = [
  '2026-12-31:MCowBQYDK2VwAyEAyK7CAtWhZ2TyumdBxFaQTXvB7GxDfD1AfeaBhKNG6nM=',
  ...NAMED.split(','),
]
  .filter((entry) => entry.trim() !== '')
  .map(keyIn)

/** The day on which it was added, and the key in base64. */
function keyIn(entry: string): TrustedKey {
  const [added = '', base64 = ''] = entry.trim().split(':')
  const id = createHash('sha256').update(Buffer.from(base64, 'base64')).digest('hex').slice(0, 16)
  const publicKey = `-----BEGIN PUBLIC KEY-----\n${base64}\n-----END PUBLIC KEY-----`
  return { id, added, publicKey }
}
