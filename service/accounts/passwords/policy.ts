// What a username, an address and a password must be. The same rules answer while somebody types and when the form
// is sent. Length counts for more than odd signs: every character is allowed, and nothing is ever cut short.
import { typedText } from '../../../ground/input/read.ts'
import { MAX_EMAIL, MAX_USERNAME } from '../../../protocol/index.ts'
import { COMMON_PASSWORDS, COMMON_WORDS, RUNS } from './common-passwords.ts'

export const PASSWORD_MIN = 12
export const PASSWORD_MAX = 128
const USERNAME_MIN = 3
const MAX_LOCAL_PART = 64
const SHORTEST_RUN = 8

/** Names under which somebody could pass for staff, or for the product itself. */
const RESERVED = new Set(
  'admin administrator root system quorvell gm moderator mod support staff null undefined anonymous me'.split(
    ' ',
  ),
)

interface PasswordVerdict {
  ok: boolean
  problems: string[]
}

type UsernameVerdict = { ok: true; username: string; key: string } | { ok: false; problem: string }
type EmailVerdict = { ok: true; email: string } | { ok: false; problem: string }

const no = (problem: string) => ({ ok: false, problem }) as const

/** One password on every device, however its keyboard puts the accents together. */
export function normalizePassword(password: unknown): string {
  return typedText(password).normalize('NFKC')
}

/** The names are those that the password must not be built from. */
export function checkPassword(
  password: unknown,
  { username, email }: { username?: unknown; email?: unknown } = {},
): PasswordVerdict {
  const normal = normalizePassword(password)
  const { length } = [...normal]
  const lower = normal.toLowerCase()
  const problems: string[] = []
  if (length < PASSWORD_MIN) {
    problems.push(
      `Use at least ${PASSWORD_MIN} characters — a few words strung together works well.`,
    )
  }
  if (length > PASSWORD_MAX) problems.push(`Keep it to ${PASSWORD_MAX} characters or fewer.`)
  if (length >= PASSWORD_MIN) {
    if (COMMON_PASSWORDS.has(lower)) {
      problems.push('That password is on lists of common passwords that attackers try first.')
    } else if (isGuessable(lower)) {
      problems.push(
        'That password is too easy to guess — avoid repeated characters, keyboard runs and a common word with numbers added.',
      )
    }
  }
  const [local = ''] = typedText(email).trim().toLowerCase().split('@')
  const own = [typedText(username).trim().toLowerCase(), local]
  if (own.some((name) => name.length >= 3 && lower.includes(name))) {
    problems.push('Don’t use your username or email in your password.')
  }
  if (lower.includes('quorvell')) {
    problems.push('Don’t use the name of this app in your password.')
  }
  return { ok: problems.length === 0, problems }
}

function isGuessable(lower: string): boolean {
  return (
    new Set(lower).size <= 3 ||
    isRun(lower.replace(/[^a-z0-9]/g, '')) ||
    COMMON_WORDS.has(lower.replace(/[^a-z]/g, '')) ||
    /^(.+?)\1{2,}$/su.test(lower)
  )
}

function isRun(signs: string): boolean {
  const backwards = [...signs].reverse().join('')
  return (
    signs.length >= SHORTEST_RUN &&
    RUNS.some((run) => run.includes(signs) || run.includes(backwards))
  )
}

/** Case makes no two names different: the key is the same for both. */
export function checkUsername(input: unknown): UsernameVerdict {
  const username = typedText(input).normalize('NFKC').trim()
  const key = username.toLowerCase()
  if (username.length < USERNAME_MIN || username.length > MAX_USERNAME) {
    return no(`Usernames are ${USERNAME_MIN} to ${MAX_USERNAME} characters.`)
  }
  if (!/^[A-Za-z0-9_-]+$/.test(username)) {
    return no('Usernames use letters, numbers, - and _ only.')
  }
  return RESERVED.has(key) ? no('That username is reserved.') : { ok: true, username, key }
}

export function checkEmail(input: unknown): EmailVerdict {
  const email = typedText(input).normalize('NFKC').trim().toLowerCase()
  if (!email || email.length > MAX_EMAIL) return no('Enter your email address.')
  const at = email.lastIndexOf('@')
  const [local, domain] = [email.slice(0, Math.max(at, 0)), email.slice(at + 1)]
  const plausible =
    local.length > 0 &&
    local.length <= MAX_LOCAL_PART &&
    !/[\s@]/.test(local) &&
    /^[a-z0-9-]+(?:\.[a-z0-9-]+)+$/.test(domain)
  return plausible ? { ok: true, email } : no('That doesn’t look like an email address.')
}
