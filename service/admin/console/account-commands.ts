// Finding somebody, and their membership.
import { TIERS, tierKey } from '../../../ground/tiers.ts'
import type { Account } from '../../accounts/account.ts'
import { can, isOwner, permissionsOf } from '../../accounts/staff/permissions.ts'
import { oldestFirst } from '../describe-account.ts'
import { movedTo, stopWhatIsLost } from '../paid-membership.ts'
import { accountRow, emailFor, pad, when } from './columns.ts'
import { type Command, type Context, dim, err, head, out, warn } from './command.ts'
import { findAccount, NOBODY } from './find-account.ts'

const MAX_LISTED = 200

export const accountCommands: Command[] = [
  {
    name: 'users',
    usage: 'users [name or email]',
    what: 'The accounts on this server.',
    needs: 'users.view',
    run(context, [word = '']) {
      const { me, ownerEmail, accounts } = context
      const sought = word.toLowerCase()
      const found = accounts
        .all()
        .filter(({ username, email, id }) =>
          `${username} ${email} ${id}`.toLowerCase().includes(sought),
        )
      if (found.length === 0) return [dim('Nobody matches that.')]
      const left = found.length - MAX_LISTED
      return [
        head(`${pad('username', 20)} ${pad('tier', 9)} ${pad('email', 30)}       joined`),
        ...oldestFirst(found)
          .slice(0, MAX_LISTED)
          .map((account) => out(accountRow(context, account))),
        ...(left > 0 ? [dim(`  …and ${left} more. Narrow it down.`)] : []),
        ...(can(me, ownerEmail, 'users.email')
          ? []
          : [dim('Addresses are masked. Seeing them in full needs users.email.')]),
      ]
    },
  },
  {
    name: 'user',
    usage: 'user <name, email or id>',
    what: 'One account in full: tier, permissions, tables they are hosting.',
    needs: 'users.view',
    run(context, [who]) {
      const account = findAccount(context, who)
      if (!account) return [NOBODY]
      const { id, username, email, emailVerified, tier, createdAt, terms, marketingOptIn } = account
      const unproven = emailVerified ? '' : '  (not confirmed)'
      return [
        head(username),
        out(`  ${emailFor(context, email)}${unproven}`),
        out(`  id ${id}`),
        out(`  ${tier}   joined ${when(createdAt)}`),
        out(`  terms ${terms?.version || '—'}   marketing ${marketingOptIn ? 'yes' : 'no'}`),
        ...(account.admin
          ? [out(''), head('  Console access'), ...rightsOf(account, context)]
          : []),
        out(''),
        ...tablesOf(account, context),
      ]
    },
  },
  {
    name: 'tier',
    usage: 'tier <user> <tier>',
    what: 'Change somebody’s membership.',
    needs: 'users.tier',
    async run(context, [who, wanted]) {
      const { me, accounts, audit, auth } = context
      const account = findAccount(context, who)
      if (!account) return [NOBODY]
      if (!wanted) return [err(`Which tier? One of: ${TIERS.map(({ key }) => key).join(', ')}`)]
      const { id, username, tier: before } = account
      const tier = tierKey(wanted)
      const trouble = await stopWhatIsLost(auth, account, tier)
      if (trouble) return [err(trouble)]
      const changed = await accounts.update(id, movedTo(tier, accounts.peek(id)))
      if (!changed) return [NOBODY]
      audit.write(me.username, 'tier', username, `${before} -> ${tier}`)
      return [out(`${username}: ${before} → ${tier}`)]
    },
  },
]

function rightsOf(account: Account, { ownerEmail }: Context) {
  if (isOwner(account, ownerEmail)) return [out('    Owner — every permission, always.')]
  const held = permissionsOf(account)
  if (held.length > 0) return held.map((key) => out(`    ${key}`))
  return [
    warn('    Can sign in and do nothing. Give them some permissions, or take the flag away.'),
  ]
}

/** Those where they are a co-GM too. */
function tablesOf({ id }: Account, { core }: Context) {
  const tables = Array.from(core.rooms.values()).filter(({ seats }) =>
    [...seats.values()].some(({ isGM, accountId }) => isGM && accountId === id),
  )
  if (tables.length === 0) return [dim('  Hosting nothing right now.')]
  return [
    head(`  Hosting ${tables.length}`),
    ...tables.map((room) => out(`    ${pad(room.id, 22)} ${room.name}`)),
  ]
}
