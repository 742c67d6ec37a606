export interface TrustedKey {
  /** See `keyIdOf`. */
  id: string
  added: string
  /** PEM */
  publicKey: string
}

/**
 * Whose updates an app takes. Keys are added, never swapped: a copy learns of a new one only through an update signed
 * by one that it trusts already. An old one goes once nobody can still run a version whose next update needs it.
 */
export const TRUSTED_KEYS: readonly TrustedKey[] = [
  key(
    '0751eb985261e477',
    '2026-12-31',
    'MCowBQYDK2VwAyEAyK7CAtWhZ2TyumdBxFaQTXvB7GxDfD1AfeaBhKNG6nM=',
  ),
]

function key(id: string, added: string, base64: string): TrustedKey {
  const publicKey = `-----BEGIN PUBLIC KEY-----\n${base64}\n-----END PUBLIC KEY-----`
  return { id, added, publicKey }
}
