// The support queue, in memory: what people write to whoever runs this server, until there is a place to
// keep it.
import { randomInt } from 'node:crypto'
import { text, trimmed } from '../../ground/input/read.ts'
import type { TicketDesk } from '../../play/core.ts'

/** Without the letters and digits that people mix up. */
const SYMBOLS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'
const MAX_KEPT = 1000

const newId = () => Array.from({ length: 5 }, () => SYMBOLS[randomInt(SYMBOLS.length)]).join('')

export function makeTickets(): TicketDesk & { all(): readonly object[] } {
  const kept: object[] = []

  function keep<T extends { id: string }>(record: T): T {
    kept.push(record)
    if (kept.length > MAX_KEPT) kept.shift()
    return record
  }

  return {
    all: () => kept,
    openTicket: (ticket) =>
      keep({ id: newId(), kind: 'help', at: Date.now(), status: 'open', ...ticket }),
    openReport: ({ reason, detail, accountId, username, about, gameId, gameName }) =>
      keep({
        id: `R-${newId()}`,
        kind: 'report',
        at: Date.now(),
        status: 'open',
        subject: trimmed(reason, 120) || 'Reported a player',
        body: trimmed(detail, 2000),
        from: { accountId, username: text(username, 32), email: '' },
        about,
        game: { id: gameId, name: gameName },
        notes: [],
      }),
  }
}
