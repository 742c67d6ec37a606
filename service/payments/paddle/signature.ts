// The one thing that stands between a stranger's request and a membership: whether a notification was signed with
// the secret that only the processor and we know.
import { createHmac } from 'node:crypto'
import { number } from '../../../ground/input/read.ts'
import { sameSecret } from '../../../ground/input/same-secret.ts'

/** In both directions. Without a limit, one notification that somebody caught could be sent again for ever. */
export const MAX_AGE_SECONDS = 300

/** `why` is for the log. Whoever is refused never learns it. */
export type Verdict = { ok: true } | { ok: false; why: string }

/** The header is "ts=<seconds>;h1=<hex>", and what was signed are the bytes as they came, never as we'd write them. */
export function verify(
  body: Buffer | string,
  header: unknown,
  secret: string | null | undefined,
  now = Date.now() / 1000,
): Verdict {
  const refuse = (why: string): Verdict => ({ ok: false, why })
  if (!secret) return refuse('no webhook secret is configured')
  if (typeof header !== 'string' || !header) return refuse('no signature')
  const pairs = new Map(
    header.split(';').flatMap((piece): [string, string][] => {
      const sign = piece.indexOf('=')
      return sign > 0 ? [[piece.slice(0, sign).trim(), piece.slice(sign + 1).trim()]] : []
    }),
  )
  const signedAt = number(pairs.get('ts'))
  const given = pairs.get('h1')
  if (signedAt === null || !given) return refuse('the signature is not in the expected shape')
  if (Math.abs(now - signedAt) > MAX_AGE_SECONDS) return refuse('too old')
  const expected = createHmac('sha256', secret).update(`${signedAt}:`).update(body).digest('hex')
  return sameSecret(given, expected) ? { ok: true } : refuse('the signature does not match')
}
