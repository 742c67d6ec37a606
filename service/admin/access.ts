// What a request to change somebody's rights comes to. A refused one changes nothing at all.
import { list } from '../../ground/input/read.ts'
import { refuse, type ServiceRefusal } from '../../protocol/index.ts'
import type { Account, AccountChanges } from '../accounts/account.ts'
import { can, isOwner, isRole, ROLES, resolve } from '../accounts/staff/permissions.ts'
import { lacking } from './guards.ts'

interface Case {
  /** Who asks. */
  me: Account
  account: Account
  ownerEmail: string
}

const OWN_ACCESS = refuse('You can’t take away your own access.')

export function changedRights(
  { me, account, ownerEmail }: Case,
  { admin, permissions }: { admin?: unknown; permissions?: unknown },
): AccountChanges | ServiceRefusal {
  if (admin === undefined && permissions === undefined) return {}
  if (!can(me, ownerEmail, 'users.admin')) return lacking('users.admin')
  const owner = isOwner(account, ownerEmail)
  if (admin !== undefined && admin !== true) {
    if (account.id === me.id) return OWN_ACCESS
    if (owner) return refuse('That account owns this server.')
  }
  const flag = admin !== undefined && { admin: admin === true }
  if (permissions === undefined) return { ...flag }
  if (owner) return refuse('The owner’s permissions are not a list.')
  const { keys, unknown } = resolve(list(permissions))
  if (unknown.length > 0) return refuse(`No such permission: ${unknown.join(', ')}`)
  // Whoever is given something can also use it, and whoever has nothing left has no business here.
  const opened = keys.length > 0 && !account.admin && { admin: true }
  const closed = keys.length === 0 && !flag && { admin: false }
  return { ...flag, permissions: keys, role: null, ...opened, ...closed }
}

/** A ready-made set in place of whatever the account had. */
export function changedRole(
  { me, account, ownerEmail }: Case,
  role: string,
): AccountChanges | ServiceRefusal {
  if (isOwner(account, ownerEmail)) {
    return refuse('That account owns this server; it has every permission already.')
  }
  if (isRole(role)) return { permissions: [...ROLES[role].grants], admin: true, role }
  if (role !== 'none') return refuse('No such role.')
  if (account.id === me.id) return OWN_ACCESS
  return { permissions: [], admin: false, role: null }
}
