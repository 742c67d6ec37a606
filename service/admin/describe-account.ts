// An account as the desk is told of it: the same for everybody who may see accounts, and never with its whole address.
import type { DeskAccount, Milliseconds } from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import { isOwner, permissionsOf } from '../accounts/staff/permissions.ts'
import { suspension } from '../accounts/who-is-asking.ts'
import { counting, layersOf } from '../payments/layers.ts'
import { stillGoing } from '../shop/ownership.ts'

/** "a****@e****.org": enough to tell two accounts apart, and too little to write to anybody. */
export function starEmail(email: string): string {
  const at = email.lastIndexOf('@')
  if (at < 1) return ''
  const [first] = email
  const domain = email.slice(at + 1)
  const [firstOfDomain = ''] = domain
  const dot = domain.lastIndexOf('.')
  return `${first}****@${firstOfDomain}****${dot > 0 ? domain.slice(dot) : ''}`
}

export function describeAccount(account: Account, ownerEmail: string): DeskAccount {
  const { id, username, email, tier, emailVerified, createdAt } = account
  return {
    id,
    username,
    email: starEmail(email),
    suspended: suspension(account),
    owns: (account.owns ?? [])
      .filter((each) => stillGoing(each))
      .map(({ id, kind, name = id, itemId = null, until = null }) => {
        return { id, kind, name, itemId, until }
      }),
    // The newest may be a smaller gift, which only waits.
    subscription: counting(layersOf(account)) ?? account.subscription ?? null,
    tier,
    admin: account.admin,
    owner: isOwner(account, ownerEmail),
    permissions: permissionsOf(account),
    discord: account.discord?.username ?? null,
    emailVerified,
    createdAt,
  }
}

/** The next time when something of a description runs out by itself. */
export function holdsUntil({ suspended, owns = [] }: Account): Milliseconds {
  const ends = owns.flatMap(({ until }) => (until ? [Date.parse(until)] : []))
  if (suspended?.until) ends.push(suspended.until)
  return Math.min(...ends.filter((end) => end > Date.now()))
}

export function oldestFirst(accounts: readonly Account[]): Account[] {
  return [...accounts].sort((one, other) =>
    one.createdAt === other.createdAt ? 0 : one.createdAt < other.createdAt ? -1 : 1,
  )
}
