// How forms about an account are read and refused.
import { CANONICAL, PLAY_ADDRESS } from '../../../ground/hosts/hosts.ts'
import { typedText } from '../../../ground/input/read.ts'
import { allowanceFor } from '../../../ground/tiers.ts'
import {
  MAX_TYPED_PASSWORD,
  type Milliseconds,
  type ServiceRefusal,
  type SignedIn,
} from '../../../protocol/index.ts'
import type { Account } from '../account.ts'
import { checkPassword } from '../passwords/policy.ts'
import { publicAccount } from '../public-account.ts'
import { suspension } from '../who-is-asking.ts'

type Fields = NonNullable<ServiceRefusal['fields']>

export function badFields(fields: Fields, status = 400): ServiceRefusal {
  return { status, error: 'Please fix the marked fields.', fields }
}

/** What is wrong with a password that somebody wants from now on; null when it may be taken. */
export function newPasswordFields(
  { password, passwordConfirm }: { password?: unknown; passwordConfirm?: unknown },
  names: { username?: string; email?: string },
): Fields | null {
  const tooLong = typedText(password).length > MAX_TYPED_PASSWORD
  const problems = tooLong
    ? ['That password is far too long.']
    : checkPassword(password, names).problems
  if (problems.length > 0) return { password: problems }
  return typedText(passwordConfirm) === password
    ? null
    : { passwordConfirm: 'The two passwords don’t match.' }
}

/** For somebody whose password was wrong, or wasn't looked at because too many had been before it. */
export function notProven(
  wait: Milliseconds,
  unit: 'minutes' | 'seconds',
  wrong: ServiceRefusal,
): ServiceRefusal {
  if (wait === 0) return wrong
  const time =
    unit === 'minutes' ? `${wholeMinutes(wait)} minute(s)` : `${wholeSeconds(wait)} seconds`
  return { status: 429, error: `Too many tries. Wait ${time}.` }
}

export const wholeMinutes = (wait: Milliseconds) => Math.ceil(wait / 60_000)
export const wholeSeconds = (wait: Milliseconds) => Math.ceil(wait / 1000)

/** With what the membership allows, so that a page needn't offer what would be refused. */
export function signedIn(account: Account): SignedIn {
  return { account: publicAccount(account), allowance: allowanceFor(account.tier) }
}

/** Any website can lead somebody to a link of its own, so a page that isn’t sure learns whose place it takes. */
export function refusalToReplace(
  here: Account | null,
  { id }: Account,
  sure: unknown,
): ServiceRefusal | null {
  if (sure !== false || !here || here.id === id) return null
  return { status: 409, error: 'Somebody else is signed in here.', signsOut: here.username }
}

/** For somebody who has proved that the account is theirs, and is kept out of it. */
export function refusalOfSuspended(account: Account): ServiceRefusal | null {
  const suspended = suspension(account)
  if (!suspended) return null
  const { until, reason } = suspended
  const end =
    until === null
      ? 'until further notice'
      : `until ${new Date(until).toLocaleDateString('en-US', { dateStyle: 'long' })}`
  const why = reason ? ` Reason: ${reason}` : ''
  const help = `${CANONICAL && PLAY_ADDRESS}/faq`
  const error = `This account is suspended ${end}.${why} If you think this is a mistake, ask us at ${help}.`
  return { status: 403, error, suspended: true }
}
