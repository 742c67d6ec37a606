// Who may use the desk, and for what.
import { isOwner, permissionsOf, resolve } from '../../accounts/staff/permissions.ts'
import { type Command, dim, err, out, warn } from './command.ts'
import { findAccount, NOBODY } from './find-account.ts'

export const accessCommands: Command[] = [
  {
    name: 'admin',
    usage: 'admin <user> on|off',
    what: 'Let somebody into this console, or shut them out.',
    needs: 'users.admin',
    async run(context, [who, word = '']) {
      const { me, ownerEmail, accounts, audit } = context
      const account = findAccount(context, who)
      if (!account) return [NOBODY]
      const { id, username } = account
      const turn = word.toLowerCase()
      if (turn === 'on') {
        const opened = (await accounts.update(id, { admin: true })) ?? account
        audit.write(me.username, 'admin', username, turn)
        const isEmpty = !isOwner(opened, ownerEmail) && permissionsOf(opened).length === 0
        return [
          out(`${username} can sign in here.`),
          ...(isEmpty
            ? [
                warn(
                  `They have no permissions yet, so they can see nothing. Try: grant ${username} support`,
                ),
              ]
            : []),
        ]
      }
      if (turn !== 'off') return [err('Say `on` or `off`.')]
      if (id === me.id) return [err('You can’t take away your own access from in here.')]
      if (isOwner(account, ownerEmail)) {
        return [err('That account is the owner of this server. Change the owner address first.')]
      }
      // The role goes too, or the next permission would bring all of it back.
      await accounts.update(id, { admin: false, permissions: [], role: null })
      audit.write(me.username, 'admin', username, turn)
      return [out(`${username} can no longer sign in here, and their permissions are gone.`)]
    },
  },
  {
    name: 'grant',
    usage: 'grant <user> <permission | set | all>…',
    what: 'Give somebody permissions. `perms` lists them.',
    needs: 'users.admin',
    async run(context, [who, ...typed]) {
      const { me, accounts, audit } = context
      const account = findAccount(context, who)
      if (!account) return [NOBODY]
      if (typed.length === 0) return [err('Grant them what? Try `perms`.')]
      const { keys, unknown } = resolve(typed)
      if (unknown.length > 0) {
        return [err(`No such permission: ${unknown.join(', ')}. Try \`perms\`.`)]
      }
      if (keys.length === 0) return [err('That granted nothing.')]
      const { id, username, admin } = account
      // Whoever was shut out may still have an old list, and is given only what is named now.
      const held = admin ? permissionsOf(account) : []
      const added = keys.filter((key) => !held.includes(key))
      const opened = !admin && { admin: true, role: null }
      await accounts.update(id, { permissions: [...held, ...added], ...opened })
      audit.write(me.username, 'grant', username, added.join(' ') || '(nothing new)')
      return [
        added.length > 0
          ? out(`${username} gained: ${added.join(', ')}`)
          : dim(`${username} already had all of that.`),
        ...(opened ? [out('Console access turned on for them.')] : []),
        ...(added.includes('users.admin')
          ? [warn('users.admin lets them grant permissions, including to themselves.')]
          : []),
      ]
    },
  },
  {
    name: 'revoke',
    usage: 'revoke <user> <permission | all>…',
    what: 'Take permissions back.',
    needs: 'users.admin',
    async run(context, [who, ...typed]) {
      const { me, ownerEmail, accounts, audit } = context
      const account = findAccount(context, who)
      if (!account) return [NOBODY]
      if (typed.length === 0) return [err('Revoke what?')]
      if (isOwner(account, ownerEmail)) {
        return [err('The owner’s permissions are not a list — they cannot be revoked.')]
      }
      const { keys, unknown } = resolve(typed)
      if (unknown.length > 0) return [err(`No such permission: ${unknown.join(', ')}.`)]
      const { id, username } = account
      const held = permissionsOf(account)
      const left = held.filter((key) => !keys.includes(key))
      const removed = keys.filter((key) => held.includes(key))
      await accounts.update(id, { permissions: left })
      audit.write(me.username, 'revoke', username, removed.join(' ') || '(nothing)')
      if (removed.length === 0) return [dim(`${username} did not have any of those.`)]
      return [
        out(`${username} lost: ${removed.join(', ')}`),
        ...(account.admin && left.length === 0
          ? [warn('They now have console access and nothing they can do with it.')]
          : []),
      ]
    },
  },
]
