// Whether a person is there, asked at the four doors that a bot wants. The browser only carries the token: what
// counts is what the provider says of it.
import { join } from 'node:path'
import { readSettings } from '../../../ground/files/settings-file.ts'
import { TURNSTILE_ORIGIN } from '../../../ground/http/security-headers.ts'
import { isRecord, list, text, trimmed, type Untrusted } from '../../../ground/input/read.ts'
import { reasonOf } from '../../../ground/input/reason.ts'
import type { Milliseconds } from '../../../protocol/index.ts'

export const VERIFY_URL = `${TURNSTILE_ORIGIN}/turnstile/v0/siteverify`
export const ACTIONS = ['signin', 'signup', 'forgot', 'reset'] as const
const MAX_TOKEN = 2048
const PATIENCE: Milliseconds = 10_000

/** The door that a token opens, and no other. */
export type BotCheckAction = (typeof ACTIONS)[number]

export interface BotCheckSettings {
  /** Public: it draws the widget. */
  siteKey: string
  secretKey: string
  file: string
}

/** `why` is for the log. Whoever is refused never learns it, for it would bring them closer. */
export type Verdict = { ok: true; off?: true } | { ok: false; why: string }

/** Keys that the provider publishes for trying things out. On a live service they protect nothing. */
export const TEST_KEYS = {
  site: {
    '1x00000000000000000000AA': 'always passes',
    '1x00000000000000000000BB': 'always passes, unseen',
    '2x00000000000000000000AB': 'always blocks',
    '2x00000000000000000000BB': 'always blocks, unseen',
    '3x00000000000000000000FF': 'always asks for a click',
  },
  secret: {
    '1x0000000000000000000000000000000AA': 'always passes',
    '2x0000000000000000000000000000000AA': 'always fails',
    '3x0000000000000000000000000000000AA': 'says that the token was spent',
  },
}

export function isTestKey(settings: Pick<BotCheckSettings, 'siteKey' | 'secretKey'> | null) {
  if (!settings) return false
  const { siteKey, secretKey } = settings
  return Object.hasOwn(TEST_KEYS.site, siteKey) || Object.hasOwn(TEST_KEYS.secret, secretKey)
}

/** From the accounts folder. Both keys or neither: null leaves the check off. */
export function settingsFrom(dir: string | null): BotCheckSettings | null {
  if (!dir) return null
  const file = join(dir, 'turnstile.json')
  let written: Untrusted | null
  try {
    written = readSettings(file)
  } catch (fault) {
    console.error(
      `  Turnstile: ${file} could not be read (${reasonOf(fault)}). The checks stay OFF.`,
    )
    return null
  }
  if (!written) return null
  if (written.enabled === false) {
    console.log(`  Turnstile: switched off in ${file}. The checks are OFF until "enabled" is true.`)
    return null
  }
  const siteKey = trimmed(written.siteKey)
  const secretKey = trimmed(written.secretKey)
  if (isUnfinished(siteKey) || isUnfinished(secretKey)) {
    console.error(`  Turnstile: ${file} needs a real siteKey and secretKey. The checks stay OFF.`)
    return null
  }
  return { siteKey, secretKey, file }
}

const isUnfinished = (key: string) =>
  key === '' || key.endsWith('...') || /^(?:PUT|YOUR)_/i.test(key)

export async function verify(
  settings: BotCheckSettings | null,
  token: unknown,
  action: BotCheckAction,
  { ip, client = fetch }: { ip?: string; client?: typeof fetch } = {},
): Promise<Verdict> {
  if (!settings) return { ok: true, off: true }
  const refuse = (why: string): Verdict => ({ ok: false, why })
  if (!ACTIONS.includes(action)) return refuse(`unknown action ${action}`)
  if (typeof token !== 'string' || token === '' || token.length > MAX_TOKEN) {
    return refuse('no token')
  }
  let answer: unknown
  try {
    const response = await client(VERIFY_URL, {
      method: 'POST',
      body: new URLSearchParams({
        secret: settings.secretKey,
        response: token,
        ...(ip && { remoteip: ip }),
      }),
      signal: AbortSignal.timeout(PATIENCE),
    })
    answer = await response.json()
  } catch (fault) {
    // A bot could make the check fail, so a check that fails lets nobody in.
    return refuse(`could not reach Cloudflare (${reasonOf(fault)})`)
  }
  if (!isRecord(answer) || answer.success !== true) {
    const codes = isRecord(answer) ? list(answer['error-codes']).map((code) => text(code)) : []
    return refuse(codes.join(', ') || 'refused')
  }
  const solvedFor = text(answer.action)
  // Tokens of the published test keys come from no widget, and name no door.
  if (solvedFor === action || (!solvedFor && isTestKey(settings))) return { ok: true }
  return refuse(`token was for ${solvedFor || 'no action'}, not ${action}`)
}
