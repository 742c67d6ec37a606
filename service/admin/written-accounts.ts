// The list of accounts as it is sent. The tables of this process wait for whatever takes long here, and the list is
// asked for after every change, so each account is only written again when something of it is different.
import { setImmediate as nextTurn } from 'node:timers/promises'
import type { Milliseconds } from '../../protocol/index.ts'
import type { Account, AccountStore } from '../accounts/account.ts'
import { describeAccount, holdsUntil, oldestFirst } from './describe-account.ts'

/** How long it may work before the tables have their turn. */
const SLICE: Milliseconds = 10

/** Answers the list in JSON, the oldest account first. */
export function writingAccounts(
  accounts: Pick<AccountStore, 'all'>,
  only: string,
): () => Promise<string> {
  // By the record itself, which is replaced when an account changes.
  const kept = new WeakMap<Account, { text: string; until: Milliseconds }>()

  function write(account: Account): string {
    const before = kept.get(account)
    if (before && before.until > Date.now()) return before.text
    const text = JSON.stringify(describeAccount(account, only))
    kept.set(account, { text, until: holdsUntil(account) })
    return text
  }

  return async () => {
    const texts: string[] = []
    let begun = performance.now()
    for (const account of oldestFirst(accounts.all())) {
      texts.push(write(account))
      if (performance.now() - begun < SLICE) continue
      await nextTurn()
      begun = performance.now()
    }
    return `[${texts.join(',')}]`
  }
}
