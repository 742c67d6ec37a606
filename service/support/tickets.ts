// What people write to whoever runs the service, in one queue. It only records: nothing acts on a report by itself,
// and nobody who is reported is told. A change is made at once, and answered when it is on the disk.
import { randomInt } from 'node:crypto'
import { join } from 'node:path'
import { clamp, list, record, text, trimmed } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import { sorted } from '../../ground/input/shape.ts'
import { SealedRecords } from '../../ground/secrets/sealed-records.ts'
import type { Secrets } from '../../ground/secrets/secrets.ts'
import type { TicketDesk } from '../../play/core.ts'
import { MAX_TICKET } from '../../protocol/index.ts'
import { type Item, isItem, type Report, type Ticket } from './items.ts'

type Asked = Parameters<TicketDesk['openTicket']>[0]
type Told = Omit<Parameters<TicketDesk['openReport']>[0], 'about'> & {
  about: { name: string; accountId: string | null; seatId?: string; isGM?: boolean }
}

/** Past it the oldest closed items go. Open ones never do. */
export const KEEP = 5000
const MAX_LISTED = 200
const MAX_NAME = 32
const FILE = 'tickets.json'
/** Without the letters and digits that people mix up. */
const SYMBOLS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'

export function shortId(prefix: 'T' | 'R'): string {
  const symbols = Array.from({ length: 5 }, () => SYMBOLS[randomInt(SYMBOLS.length)])
  return `${prefix}-${symbols.join('')}`
}

export class Tickets implements TicketDesk {
  private readonly file: SealedRecords
  private readonly items: Map<string, Item>

  /** Without a folder it lives in memory. */
  constructor(dir: string | null = null, secrets: Secrets | null = null) {
    this.file = new SealedRecords({ dir, secrets }, FILE, {
      sections: [{ name: 'items', form: 'list' }],
      whenUnreadable: 'refuse',
      suffix: '.part',
      mayBeEmpty: true,
      whole: () => ({ items: [...strange.values(), ...known.values()] }),
    })
    let held: unknown
    try {
      held = this.file.read()
    } catch (fault) {
      held = this.file.leftOf(fault)
      if (this.file.broken) {
        console.error(`  Tickets: could not read ${join(dir ?? '', FILE)} — ${reasonOf(fault)}`)
      }
    }
    const entries = list(record(held).items).map((item, place): [string, unknown] => {
      return [text(record(item).id) || `${place}`, item]
    })
    const { known, strange } = sorted(entries, isItem)
    this.items = known
    this.file.startFrom('items', new Map([...strange, ...known]))
  }

  openTicket({ subject, body, email, username, accountId, url }: Asked): Promise<Ticket> {
    return this.keep({
      id: this.newId('T'),
      kind: 'ticket',
      at: Date.now(),
      status: 'open',
      subject: trimmed(subject, MAX_TICKET.subject) || '(no subject)',
      body: trimmed(body, MAX_TICKET.body),
      from: {
        accountId,
        username: text(username, MAX_NAME),
        email: trimmed(email, MAX_TICKET.email),
      },
      url: text(url, 200),
      notes: [],
    })
  }

  openReport(told: Told): Promise<Report> {
    const { about, accountId, username } = told
    return this.keep({
      id: this.newId('R'),
      kind: 'report',
      at: Date.now(),
      status: 'open',
      subject: trimmed(told.reason, MAX_TICKET.subject) || 'Reported a player',
      body: trimmed(told.detail, 2000),
      from: { accountId, username: text(username, MAX_NAME), email: '' },
      about: {
        name: text(about.name, MAX_NAME),
        seatId: text(about.seatId, 64),
        accountId: about.accountId,
        isGM: about.isGM === true,
      },
      game: { id: text(told.gameId, 40), name: text(told.gameName, 60) },
      notes: [],
    })
  }

  /** However somebody typed the id. */
  get(id: string): Item | null {
    return this.items.get(id.trim().toUpperCase()) ?? null
  }

  /** The newest first. */
  list({
    kind = null,
    status = 'open',
    limit = 25,
  }: {
    kind?: Item['kind'] | null
    status?: Item['status'] | 'all'
    limit?: number
  } = {}): Item[] {
    return Array.from(this.items.values())
      .filter((item) => (!kind || item.kind === kind) && [item.status, 'all'].includes(status))
      .sort((one, other) => other.at - one.at)
      .slice(0, clamp(limit, 1, MAX_LISTED))
  }

  counts() {
    const counts = { tickets: { open: 0, closed: 0 }, reports: { open: 0, closed: 0 } }
    for (const { kind, status } of this.items.values()) counts[`${kind}s`][status] += 1
    return counts
  }

  /** Writes on an item, closes it, or both. Null when there is none. */
  async note(
    id: string,
    { by, text: words, close = false }: { by: string; text?: string; close?: boolean },
  ): Promise<Item | null> {
    const item = this.get(id)
    if (!item) return null
    const noted = withNote(item, by, words)
    const closed = { status: 'closed', closedAt: Date.now(), closedBy: text(by, MAX_NAME) } as const
    return this.keep(close ? { ...noted, ...closed } : noted)
  }

  async reopen(id: string, by: string): Promise<Item | null> {
    const item = this.get(id)
    return item && this.keep({ ...withNote(item, by, 'Reopened.'), status: 'open' })
  }

  /** Writes what waits: the server stops. */
  flush(): void {
    this.file.flush()
  }

  private async keep<T extends Item>(item: T): Promise<T> {
    this.items.set(item.id, item)
    this.file.set('items', item.id, item)
    for (const { id } of this.crowdedOut()) {
      this.items.delete(id)
      this.file.delete('items', id)
    }
    await this.file.written()
    return item
  }

  private crowdedOut(): Item[] {
    const over = this.items.size - KEEP
    if (over <= 0) return []
    return Array.from(this.items.values())
      .filter(({ status }) => status === 'closed')
      .sort((one, other) => one.at - other.at)
      .slice(0, over)
  }

  /** Five symbols are soon drawn twice, and the older item would get the other's notes. */
  private newId(prefix: 'T' | 'R'): string {
    const id = shortId(prefix)
    return this.items.has(id) ? this.newId(prefix) : id
  }
}

function withNote<T extends Item>(item: T, by: string, words: unknown): T {
  const written = trimmed(words, 2000)
  if (!written) return item
  const note = { at: Date.now(), by: text(by, MAX_NAME), text: written }
  return { ...item, notes: [...item.notes, note] }
}
