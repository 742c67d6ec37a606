// Whether a password is known from a breach. Only the first five digits of its hash leave this machine; the list
// that comes back is looked through here. A provider that is down never stands in anybody's way.
import { createHash } from 'node:crypto'
import { PLAY_ADDRESS } from '../../../ground/hosts/hosts.ts'

const RANGE = 'https://api.pwnedpasswords.com/range/'
const TIMEOUT_MS = 2500

interface Options {
  client?: typeof fetch
}

/** How often it was found in breaches; null when nobody could say. */
export async function timesLeaked(
  password: string,
  { client = fetch }: Options = {},
): Promise<number | null> {
  if (!password) return null
  const hash = createHash('sha1').update(password).digest('hex').toUpperCase()
  const [asked, rest] = [hash.slice(0, 5), hash.slice(5)]
  try {
    const response = await client(RANGE + asked, {
      headers: { 'Add-Padding': 'true', 'User-Agent': `Quorvell (${PLAY_ADDRESS})` },
      signal: AbortSignal.timeout(TIMEOUT_MS),
    })
    if (!response.ok) return null
    for (const line of (await response.text()).split('\n')) {
      const [suffix, count] = line.trim().split(':')
      if (suffix === rest) return Number(count) || 0
    }
    return 0
  } catch {
    return null
  }
}

/** What to tell somebody who picked a leaked one. */
export async function leakedProblem(password: string, options?: Options): Promise<string | null> {
  const times = await timesLeaked(password, options)
  if (!times) return null
  const breaches = `${times.toLocaleString('en-US')} data breach${times === 1 ? '' : 'es'}`
  return `That password has shown up in ${breaches}, so it’s one of the first ones attackers try. Please pick another.`
}
