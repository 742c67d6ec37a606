import { allowed, can, isOwner, PERMISSIONS, ROLES } from '../../accounts/staff/permissions.ts'
import { emailFor } from './columns.ts'
import { type Command, dim, err, head, out } from './command.ts'

/** What somebody may not use is shown greyed and never hidden, so that they know what to ask for. */
export const helpCommands = (all: () => readonly Command[]): Command[] => [
  {
    name: 'help',
    usage: 'help [command]',
    what: 'What you can type in here.',
    needs: null,
    run({ me, ownerEmail }, [word]) {
      if (word) {
        const command = all().find(({ name }) => name === word.toLowerCase())
        if (!command) return [err(`No command called "${word}".`)]
        const { usage, what, needs } = command
        return [head(usage), out(what), dim(`Needs: ${needs ?? 'Anyone with console access.'}`)]
      }
      const lines = all().map(({ usage, what, needs }) => {
        const line = `  ${usage.padEnd(34)} ${what}`
        return needs && !can(me, ownerEmail, needs) ? dim(`${line}  (needs ${needs})`) : out(line)
      })
      return [head('Commands'), ...lines]
    },
  },
  {
    name: 'whoami',
    usage: 'whoami',
    what: 'Who you are signed in as, and what you may do.',
    needs: null,
    run(context) {
      const { me, ownerEmail } = context
      return [
        head(me.username),
        out(`  ${emailFor(context, me.email)}`),
        out(
          isOwner(me, ownerEmail)
            ? '  Owner of this server — every permission, always.'
            : '  Console access.',
        ),
        ...allowed(me, ownerEmail).map((key) => dim(`  ${key}`)),
      ]
    },
  },
  {
    name: 'perms',
    usage: 'perms',
    what: 'Every permission there is, and the ready-made sets.',
    needs: null,
    run: () => [
      head('Permissions'),
      ...PERMISSIONS.map(({ key, what }) => out(`  ${key.padEnd(16)} ${what}`)),
      out(''),
      head('Sets — grant one of these instead of ticking ten boxes'),
      ...Object.entries(ROLES).flatMap(([role, { what, grants }]) => [
        out(`  ${role.padEnd(16)} ${what}`),
        dim(`  ${''.padEnd(16)} ${grants.join(' ')}`),
      ]),
    ],
  },
]
