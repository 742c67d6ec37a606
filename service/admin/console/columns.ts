// How values stand below each other in a terminal.
import type { IsoTime, Milliseconds } from '../../../protocol/index.ts'
import type { Account } from '../../accounts/account.ts'
import { maskEmail } from '../../accounts/public-account.ts'
import { can } from '../../accounts/staff/permissions.ts'
import type { Context } from './command.ts'

/** "2026-09-12 19:30", by UTC. */
export function when(time: Milliseconds | IsoTime | null | undefined): string {
  const date = new Date(time || Number.NaN)
  return Number.isNaN(date.getTime()) ? '—' : date.toISOString().slice(0, 16).replace('T', ' ')
}

/** As wide as asked: a longer value is cut without a mark. */
export const pad = (value: unknown, width: number): string =>
  String(value ?? '')
    .padEnd(width)
    .slice(0, width)

/** Lays out rows that must never be cut: each column is as wide as its widest cell. */
export function columns(
  headers: readonly string[],
  rows: readonly (readonly string[])[],
): (row: readonly string[]) => string {
  const widths = headers.map((_, place) =>
    Math.max(...[headers, ...rows].map((row) => row[place]?.length ?? 0)),
  )
  return (row) =>
    row
      .map((cell, place) => (place < row.length - 1 ? pad(cell, widths[place] ?? 0) : cell))
      .join(' ')
}

/** An address as the person at the terminal may see it. */
export const emailFor = (
  { me, ownerEmail }: Pick<Context, 'me' | 'ownerEmail'>,
  email: string,
): string => (can(me, ownerEmail, 'users.email') ? email : maskEmail(email))

export function accountRow(context: Pick<Context, 'me' | 'ownerEmail'>, account: Account): string {
  const { username, tier, email, admin, createdAt } = account
  return [
    pad(username, 20),
    pad(tier, 9),
    pad(emailFor(context, email), 30),
    pad(admin ? 'admin' : '', 5),
    when(createdAt),
  ].join(' ')
}
