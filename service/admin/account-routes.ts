// Looking after one account: its membership, its rights at this desk, its address and its password.
import { text } from '../../ground/input/read.ts'
import { tierKey } from '../../ground/tiers.ts'
import { refuse } from '../../protocol/index.ts'
import type { AccountChanges } from '../accounts/account.ts'
import { maskEmail } from '../accounts/public-account.ts'
import { can } from '../accounts/staff/permissions.ts'
import { changedRights, changedRole } from './access.ts'
import { accountBy, type Desk, NOBODY, shown } from './desk.ts'
import { lacking } from './guards.ts'
import { movedTo, stopWhatIsLost } from './paid-membership.ts'

export function mountAccounts(desk: Desk): void {
  const { routes, needs, accounts, audit, auth, ownerEmail } = desk

  routes.post('/admin/api/account', needs('users.view'), async (payload, { account: me }) => {
    const account = accountBy(desk, payload.id)
    if (!account) return NOBODY
    const tier = payload.tier === undefined ? null : tierKey(payload.tier)
    if (tier && !can(me, ownerEmail, 'users.tier')) return lacking('users.tier')
    const rights = changedRights({ me, account, ownerEmail }, payload)
    if ('error' in rights) return rights
    const changes = { ...(tier && { tier }), ...rights }
    if (Object.keys(changes).length === 0) return refuse('Nothing to change.')
    const trouble = tier && (await stopWhatIsLost(auth, account, tier))
    if (trouble) return { status: 502, error: trouble }
    const changed = await accounts.update(account.id, {
      ...changes,
      ...(tier && movedTo(tier, accounts.peek(account.id))),
    })
    if (!changed) return NOBODY
    audit.write(me.username, 'account', changed.username, inWords(changes))
    return shown(desk, changed)
  })

  routes.post('/admin/api/account/role', needs('users.admin'), async (payload, { account: me }) => {
    const account = accountBy(desk, payload.id)
    if (!account) return NOBODY
    const role = text(payload.role ?? 'none')
    const changes = changedRole({ me, account, ownerEmail }, role)
    if ('error' in changes) return changes
    const changed = await accounts.update(account.id, changes)
    if (!changed) return NOBODY
    audit.write(me.username, 'role', changed.username, role)
    return shown(desk, changed)
  })

  routes.post('/admin/api/account/email', needs('users.email'), ({ id }, { account: me }) => {
    const account = accountBy(desk, id)
    if (!account) return NOBODY
    audit.write(me.username, 'view-email', account.username)
    return { email: account.email }
  })

  routes.post('/admin/api/account/reset', needs('users.reset'), async ({ id }, sender) => {
    const account = accountBy(desk, id)
    if (!account) return NOBODY
    const { username, email } = account
    await auth.sendPasswordLink(sender.request, account, {
      greeting: `Hi ${username},`,
      why: "We've sent you this at your request so you can set a new password:",
    })
    audit.write(sender.account.username, 'reset-link', username)
    return { ok: true, sentTo: maskEmail(email) }
  })
}

/** "tier=pro permissions=users.view|audit.view role=null" */
function inWords(changes: AccountChanges): string {
  const words = Object.entries(changes).map(([key, value]) => {
    return `${key}=${Array.isArray(value) ? value.join('|') || 'none' : value}`
  })
  return words.join(' ')
}
