// What somebody may do at this desk: a ready-made set, the door itself, and the single permissions.

import { button } from '../../../ground/browser/button.ts'
import { keysOf } from '../../../ground/browser/choice.ts'
import { type Child, make } from '../../../ground/browser/elements.ts'
import { post } from '../../../ground/browser/requests.ts'
import type { DeskAccount, Permission, Role } from '../../../protocol/admin.ts'
import { editPermissions } from './account-cards.ts'
import { change } from './change.ts'
import { type Desk, may } from './desk.ts'
import { rowList } from './row-list.ts'
import { say } from './tell.ts'

export function roleCell(account: DeskAccount, desk: Desk): HTMLTableCellElement {
  if (account.owner) {
    return make('td', {}, make('span', { class: 'tag', 'data-look': 'gold' }, 'owner'))
  }
  const { id, admin, permissions } = account
  const grants = may(desk, 'users.admin')
  const access = button(admin ? 'quiet' : 'remove', admin ? 'Has access' : 'No access', () =>
    change(desk, id, { admin: !admin }),
  )
  access.disabled = !grants
  const rights: Child[] = [
    make('small', { class: 'mono' }, permissions.join(' ') || 'nothing granted yet'),
    grants && button('quiet', 'Permissions…', () => editPermissions(account, desk)),
  ]
  return make(
    'td',
    {},
    desk.summary.can.roles && roleList(account, desk),
    ' ',
    access,
    ...(admin ? rights : []),
  )
}

function roleList({ id, username, permissions }: DeskAccount, desk: Desk): HTMLSelectElement {
  const { roles } = desk.summary
  const table: Partial<Record<Role | 'none', string>> = { none: 'Role: none' }
  let chosen: Role | 'none' | null = permissions.length > 0 ? null : 'none'
  for (const role of keysOf(roles)) {
    table[role] = `Role: ${role}`
    if (sameList(roles[role].grants, permissions)) chosen = role
  }
  return rowList(table, {
    label: `Role of ${username}`,
    title: 'Give a ready-made set of permissions',
    chosen,
    nothing: chosen ? undefined : 'Role: custom',
    async change(role) {
      const answer = await post('/admin/api/account/role', { id, role })
      const refused = 'error' in answer
      if (refused) say(answer.error, 'bad')
      else say(`${username} is now: ${role}.`)
      await desk.refresh()
      return !refused
    },
  })
}

function sameList(one: readonly Permission[], other: readonly Permission[]): boolean {
  return one.length === other.length && one.every((key) => other.includes(key))
}
