// The server as a whole: what was done on it, its restart, and how it is doing.
import { number } from '../../../ground/input/read.ts'
import type { RestartScheduler } from '../../../play/core.ts'
import type { ConsoleLine, Milliseconds } from '../../../protocol/index.ts'
import { can } from '../../accounts/staff/permissions.ts'
import { columns, when } from './columns.ts'
import { type Command, type Context, dim, err, head, out, warn } from './command.ts'

const MINUTE: Milliseconds = 60_000
/** No date lies further off. */
const LAST_DATE: Milliseconds = 8.64e15
const MAX_LISTED = 40

export const serverCommands: Command[] = [
  {
    name: 'audit',
    usage: 'audit [search]',
    what: 'What admins have changed in here, newest first.',
    needs: 'audit.view',
    run({ audit }, words) {
      const lines = audit.recent(MAX_LISTED, words.join(' '))
      if (lines.length === 0) return [dim('Nothing recorded yet.')]
      const headers = ['when', 'who', 'what', 'to', 'detail']
      const rows = lines.map(({ at, who, what, target, detail }) => {
        return [when(at), who, what, target, detail]
      })
      const row = columns(headers, rows)
      return [head(row(headers)), ...rows.map((cells) => out(row(cells)))]
    },
  },
  {
    name: 'restart',
    usage: 'restart [minutes | now | cancel]',
    what: 'Restart the server to pick up an update. Tells the players first.',
    needs: 'server.restart',
    run(context, [word = '']) {
      const { restart } = context
      if (!restart) return [err('This server cannot restart itself. Restart it by hand.')]
      const asked = word.toLowerCase()
      if (asked === 'cancel') {
        return restart.cancel()
          ? [out('Called off, and the table has been told.')]
          : [dim('Nothing was scheduled.')]
      }
      const pending = restart.pending()
      if (!asked && pending) {
        return [
          out(`Already scheduled, in about ${minutesIn(pending.minutes)}.`),
          dim('restart now, restart <minutes>, or restart cancel.'),
        ]
      }
      return plan(context, restart, asked === 'now' ? 1 : noticeIn(asked))
    },
  },
  {
    name: 'status',
    usage: 'status',
    what: 'The server at a glance.',
    needs: null,
    run({ me, ownerEmail, auth, accounts, core, restart, tickets }) {
      const seats = Array.from(core.rooms.values()).flatMap((room) => [...room.seats.values()])
      const people = seats.filter(({ socketId }) => socketId).length
      const pending = restart?.pending()
      const counts = tickets.counts()
      return [
        head('Quorvell'),
        out(`  accounts   ${auth.enabled ? accounts.byId.size : 'off'}`),
        out(`  tables     ${core.rooms.size} hosted, ${people} people sitting at them`),
        ...(pending
          ? [warn(`  restart    scheduled, in about ${minutesIn(pending.minutes)}`)]
          : []),
        ...(can(me, ownerEmail, 'tickets.view')
          ? [out(`  tickets    ${counts.tickets.open} open`)]
          : []),
        ...(can(me, ownerEmail, 'reports.view')
          ? [out(`  reports    ${counts.reports.open} open`)]
          : []),
      ]
    },
  },
]

const minutesIn = (count: number) => `${count} minute${count === 1 ? '' : 's'}`

/** Only a number that ends in a real date: anything else asks for the usual notice. */
function noticeIn(word: string): number | undefined {
  const minutes = number(word)
  return minutes && Date.now() + minutes * MINUTE <= LAST_DATE ? minutes : undefined
}

function plan(
  { me, audit }: Context,
  restart: RestartScheduler,
  minutes: number | undefined,
): ConsoleLine[] {
  const reason = `${me.username} at the console`
  const { immediate, people, at } = restart.schedule({ reason, ...(minutes && { minutes }) })
  const left = Math.round((at - Date.now()) / MINUTE)
  audit.write(
    me.username,
    'restart',
    '',
    immediate ? 'nobody playing, at once' : `${people} playing, ${left} min`,
  )
  if (immediate) return [out('Nobody is playing. Restarting now.')]
  const time = new Date(at).toTimeString().slice(0, 5)
  return [
    out(`${people} ${people === 1 ? 'person is' : 'people are'} playing, and have been told.`),
    out(`Restarting at ${time}, with reminders on the way.`),
    dim('If they all leave before then it goes early rather than waiting for nobody.'),
  ]
}
