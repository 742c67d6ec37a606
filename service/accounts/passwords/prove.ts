// Asking for a password where somebody may be guessing. Tries of one key take turns, and each asks the lock when
// its turn comes: of a thousand that are sent at once, five are tried.
import type { AttemptLimiter } from '../../../ground/limits/attempt-limiter.ts'
import type { Turns } from '../../../ground/limits/turns.ts'
import { MAX_TYPED_PASSWORD, type Milliseconds } from '../../../protocol/index.ts'
import type { Account, AccountStore } from '../account.ts'
import { dummyHash, verifyPassword } from './hash.ts'

/** The account as it is after the wait. Without one, a wait of 0 means that the password was wrong. */
export type Proof = { account: Account } | { account: null; wait: Milliseconds }

/** What a signed-in person is asked their password for. Each is locked by itself. */
export type Guarded = 'email' | 'address' | 'delete' | 'password'

export function passwordProof(
  accounts: AccountStore,
  { perAccount }: { perAccount: AttemptLimiter },
  turns: Turns,
) {
  /** Whether the password is this account's now. Whoever isn't there takes as long as anybody. */
  async function isTheirs(id: string | null, password: string, from: string): Promise<boolean> {
    const stored = () => (id === null ? undefined : accounts.peek(id)?.passwordHash)
    for (;;) {
      const hash = stored()
      const right = await verifyPassword(password, hash ?? (await dummyHash()), from)
      if (hash === undefined) return false
      // It may have been changed meanwhile, to throw somebody out who knows the old one.
      if (stored() === hash) return right
    }
  }

  /** One try at an account's password, counted under a key. Without an id it only takes its time. */
  function tryPassword(
    key: string,
    id: string | null,
    typed: string,
    from: string,
  ): Promise<Proof> {
    return turns.take(key, async () => {
      const wait = perAccount.wait(key)
      if (wait > 0) return { account: null, wait }
      const right = await isTheirs(id, typed.slice(0, MAX_TYPED_PASSWORD), from)
      const account = right && id !== null ? accounts.peek(id) : null
      if (!account) {
        perAccount.fail(key)
        return { account: null, wait: 0 }
      }
      perAccount.succeed(key)
      return { account }
    })
  }

  return {
    tryPassword,
    /** For somebody who is signed in already. */
    provePassword: ({ id }: Account, typed: string, guarded: Guarded, from: string) =>
      tryPassword(`${guarded}:${id}`, id, typed, from),
  }
}
