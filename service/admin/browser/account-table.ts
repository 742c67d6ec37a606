import { dateOf } from '../../../ground/browser/dates.ts'
import { make, part } from '../../../ground/browser/elements.ts'
import type { DeskAccount, DeskSummary } from '../../../protocol/admin.ts'
import type { Tier } from '../../../protocol/people.ts'
import { change } from './change.ts'
import { type Desk, may } from './desk.ts'
import { emailCell } from './email-cell.ts'
import { longTable } from './long-table.ts'
import { lookAfter } from './look-after.ts'
import { roleCell } from './role-cell.ts'
import { rowList } from './row-list.ts'

const drawRows = longTable<DeskAccount>(
  part('accounts', HTMLTableElement),
  ({ username }) => username,
)

export function drawAccounts(desk: Desk): void {
  const tiers = memberships(desk.summary)
  drawRows(desk.summary.accounts, (account) =>
    make(
      'tr',
      { 'data-id': account.id },
      make('th', { scope: 'row' }, account.username, suspension(account)),
      emailCell(account, desk),
      make('td', {}, tierList(account, tiers, desk)),
      roleCell(account, desk),
      lookAfter(account, desk),
      make('td', { class: 'end' }, dateOf(account.createdAt)),
    ),
  )
}

function suspension({ suspended }: DeskAccount): HTMLElement | null {
  if (!suspended) return null
  const { until, reason } = suspended
  const end = until ? `until ${dateOf(until)}` : 'until lifted'
  return make('small', { class: 'stopped' }, `suspended ${end}${reason && ` — ${reason}`}`)
}

type Memberships = Partial<Record<Tier, string>>

/** Guests have no account. */
function memberships({ tiers }: DeskSummary): Memberships {
  const table: Memberships = {}
  for (const { key, name, limits } of tiers) {
    const { maxGames, maxPlayers, maxGMs } = limits
    const most = `${maxGames} games, ${maxPlayers} players, ${maxGMs} GM${maxGMs === 1 ? '' : 's'}`
    if (key !== 'guest') table[key] = `${name} — ${most}`
  }
  return table
}

function tierList(
  { id, username, tier }: DeskAccount,
  tiers: Memberships,
  desk: Desk,
): HTMLSelectElement {
  return rowList(tiers, {
    label: `Membership of ${username}`,
    title:
      'Takes effect at once: their next game, and the next person to sit down at their tables.',
    disabled: !may(desk, 'users.tier'),
    chosen: tier,
    change: (key) => change(desk, id, { tier: key }),
  })
}
