// The list of accounts as it is sent. The tables of this process wait for whatever takes long here, and the list is
// asked for after every change, so each account is only written again when something of it is different.
import { setImmediate as nextTurn } from 'node:timers/promises'
import type { Milliseconds } from '../../protocol/index.ts'
import type { Account, AccountStore } from '../accounts/account.ts'
import { describeAccount, holdsUntil, oldestFirst } from './describe-account.ts'

/** So many before the tables have their turn. */
const AT_ONCE = 500

/** Answers the members of the list in JSON, piece by piece, the oldest account first. */
export function writingAccounts(
  accounts: Pick<AccountStore, 'all'>,
  ownerEmail: string,
): () => AsyncGenerator<string> {
  // By the record itself, which is replaced when an account changes.
  const kept = new WeakMap<Account, { text: string; until: Milliseconds }>()

  function write(account: Account): string {
    const before = kept.get(account)
    if (before && before.until > Date.now()) return before.text
    const text = JSON.stringify(describeAccount(account, ownerEmail))
    kept.set(account, { text, until: holdsUntil(account) })
    return text
  }

  return async function* () {
    const all = oldestFirst(accounts.all())
    for (let from = 0; from < all.length; from += AT_ONCE) {
      await nextTurn()
      const texts = all.slice(from, from + AT_ONCE).map(write)
      yield (from > 0 ? ',' : '') + texts.join(',')
    }
    await nextTurn()
  }
}
