// The support queue: what people ask for, and what they tell of each other.
import { oneOf } from '../../../ground/input/shape.ts'
import type { ConsoleLine, Permission } from '../../../protocol/index.ts'
import { can } from '../../accounts/staff/permissions.ts'
import type { Item } from '../../support/items.ts'
import { emailFor, pad, when } from './columns.ts'
import { type Command, type Context, dim, err, head, out } from './command.ts'

const MAX_LISTED = 40
const NO_ITEM = err('No ticket or report with that id.')
const NOBODY = '(not signed in)'

const isStatus = oneOf('open', 'closed', 'all')

export const queueCommands: Command[] = [
  {
    name: 'tickets',
    usage: 'tickets [open|closed|all]',
    what: 'People asking us for help.',
    needs: 'tickets.view',
    run: (context, [status]) => listed(context, 'ticket', status),
  },
  {
    name: 'reports',
    usage: 'reports [open|closed|all]',
    what: 'People telling us about other people.',
    needs: 'reports.view',
    run: (context, [status]) => listed(context, 'report', status),
  },
  {
    name: 'show',
    usage: 'show <id>',
    what: 'One ticket or report in full, with everything anybody has noted on it.',
    needs: 'tickets.view',
    judgesItself: true,
    run(context, [id = '']) {
      const item = context.tickets.get(id)
      if (!item) return [NO_ITEM]
      const right = item.kind === 'report' ? 'reports.view' : 'tickets.view'
      return lacking(context, right) ?? whole(context, item)
    },
  },
  {
    name: 'note',
    usage: 'note <id> "what you did"',
    what: 'Write on a ticket without closing it.',
    needs: 'tickets.reply',
    judgesItself: true,
    run: (context, [id, ...text]) => write(context, { id, text: text.join(' '), close: false }),
  },
  {
    name: 'close',
    usage: 'close <id> ["why"]',
    what: 'Close a ticket or resolve a report.',
    needs: 'tickets.reply',
    judgesItself: true,
    run: (context, [id, ...text]) => write(context, { id, text: text.join(' '), close: true }),
  },
  {
    name: 'reopen',
    usage: 'reopen <id>',
    what: 'Put a closed one back in the queue.',
    needs: 'tickets.reply',
    async run({ me, tickets, audit }, [typed = '']) {
      const item = await tickets.reopen(typed, me.username)
      if (!item) return [NO_ITEM]
      audit.write(me.username, 'reopen', item.id)
      return [out(`${item.id} is open again.`)]
    },
  },
]

function lacking({ me, ownerEmail }: Context, key: Permission): ConsoleLine[] | null {
  return can(me, ownerEmail, key) ? null : [err(`That one needs ${key}.`)]
}

function listed({ tickets }: Context, kind: Item['kind'], word: string | undefined): ConsoleLine[] {
  const status = isStatus(word) ? word : 'open'
  const items = tickets.list({ kind, status, limit: MAX_LISTED })
  const [first] = items
  if (!first) {
    const waiting = kind === 'ticket' ? 'Nothing waiting.' : 'Nothing to look at.'
    return [dim(status === 'open' ? waiting : 'Nothing there.')]
  }
  const row = (id: string, at: string, from: string, subject: string) =>
    `${pad(id, 9)} ${pad(at, 17)} ${pad(from, 18)} ${subject}`
  return [
    head(row('id', 'when', 'from', 'subject')),
    ...items.map(({ id, at, from, subject }) =>
      out(row(id, when(at), from.username || NOBODY, subject)),
    ),
    dim(`Read one with \`show ${first.id}\`.`),
  ]
}

function whole(context: Context, item: Item): ConsoleLine[] {
  const { id, subject, at, status, from, body, notes } = item
  const address = from.email ? `  ${emailFor(context, from.email)}` : ''
  return [
    head(`${id}  ${subject}`),
    out(`  ${when(at)}   ${status}`),
    out(`  from ${from.username || NOBODY}${address}`),
    ...(item.kind === 'report' ? aboutWhom(context, item) : []),
    out(''),
    ...body.split('\n').map((line) => out(`  ${line}`)),
    ...(notes.length > 0 ? [out(''), head('  What was done')] : []),
    ...notes.map(({ at, by, text }) => out(`    ${when(at)}  ${pad(by, 14)} ${text}`)),
  ]
}

function aboutWhom(
  { accounts }: Context,
  { about, game }: Item & { kind: 'report' },
): ConsoleLine[] {
  const gm = about.isGM ? ' (the GM)' : ''
  const account = about.accountId ? accounts.peek(about.accountId) : null
  return [
    out(`  about ${about.name || '?'}${gm}   at ${game.name || game.id || '?'}`),
    // At a table people go by any name.
    ...(account ? [out(`  signed in as ${account.username}`)] : []),
    dim(
      '  A report is a message from a person, with a person’s motives. Nothing here has acted on it.',
    ),
  ]
}

async function write(
  context: Context,
  { id = '', text, close }: { id: string | undefined; text: string; close: boolean },
): Promise<ConsoleLine[]> {
  const { me, tickets, audit } = context
  const item = tickets.get(id)
  if (!item) return [NO_ITEM]
  const refusal = lacking(context, item.kind === 'report' ? 'reports.act' : 'tickets.reply')
  if (refusal) return refusal
  if (!close && !text.trim()) return [err('Say something. Wrap it in quotes if it has spaces.')]
  await tickets.note(item.id, { by: me.username, text, close })
  audit.write(me.username, close ? 'close' : 'note', item.id, text)
  return [out(close ? `${item.id} closed.` : `Noted on ${item.id}.`)]
}
