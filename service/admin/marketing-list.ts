// Everybody who asked for news and proved their address, and nobody else: the privacy policy promises it.
import { setImmediate as nextTurn } from 'node:timers/promises'
import type { Express } from 'express'
import { refusalOfSender, refuseWith } from '../../ground/http/json-routes.ts'
import { tierFor } from '../../ground/tiers.ts'
import type { Account, AccountStore } from '../accounts/account.ts'
import { oldestFirst } from './describe-account.ts'
import type { Desk } from './desk.ts'

const HEADER = ['username', 'email', 'membership', 'joined', 'asked_for_email_on']

export const whoAskedForNews = (accounts: Pick<AccountStore, 'all'>): Account[] =>
  accounts
    .all()
    .filter(({ marketingOptIn, emailVerified, email }) => marketingOptIn && emailVerified && email)

export function mountMarketingList(app: Express, desk: Desk): void {
  const { accounts, audit, adminOf, needs } = desk

  app.get('/admin/api/marketing.csv', async (request, response) => {
    response.set('Cache-Control', 'no-store')
    const me = adminOf(request)
    const refusal = refusalOfSender(needs('users.email'), me)
    if (refusal) return refuseWith(response, refusal)
    const people = oldestFirst(whoAskedForNews(accounts))
    // Of ten thousand accounts each of these takes a while, and the tables of this process have their turn in between.
    await nextTurn()
    const sheet = sheetOf([HEADER, ...people.map(rowOf)])
    await nextTurn()
    audit.write(me?.username, 'export-marketing', `${people.length} addresses`)
    const today = new Date().toISOString().slice(0, 10)
    response
      .attachment(`quorvell-marketing-${today}.csv`)
      .type('text/csv; charset=utf-8')
      .send(sheet)
  })
}

function rowOf({ username, email, tier, createdAt, marketingUpdatedAt }: Account): string[] {
  const asked = marketingUpdatedAt || createdAt
  return [username, email, tierFor(tier).name, createdAt.slice(0, 10), asked.slice(0, 10)]
}

/** The mark in front tells spreadsheets how it is written. */
const sheetOf = (rows: readonly string[][]) =>
  `\uFEFF${rows.map((cells) => `${cells.map(cellOf).join(',')}\r\n`).join('')}`

/** An address may begin like a formula, and a spreadsheet would run it. */
function cellOf(words: string): string {
  const safe = /^[=+\-@\t\r]/.test(words) ? `'${words}` : words
  return /[",\r\n]/.test(safe) ? `"${safe.replaceAll('"', '""')}"` : safe
}
