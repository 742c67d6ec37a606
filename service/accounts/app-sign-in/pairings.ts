// The desktop app signs in through its person's own browser. The code travels in an address, where others may see
// it, and can only be given a sign-in; the poll token stays in the app, and alone collects it.
import { steadyNow } from '../../../ground/clock.ts'
import { newToken, tokenHash } from '../../../ground/secrets/tokens.ts'
import type { Milliseconds } from '../../../protocol/index.ts'
import type { TokenHash } from '../account.ts'

const CODE_BYTES = 12
export const PAIRING_MS: Milliseconds = 10 * 60_000
const MAX_POLLS = 400

interface Pairing {
  code: string
  pollHash: TokenHash
  accountId: string | null
  madeAt: Milliseconds
  polls: number
}

type Collected = { state: 'waiting' | 'expired' } | { state: 'ready'; accountId: string }

export class Pairings {
  private readonly now: () => Milliseconds
  /** Oldest first. */
  private readonly byCode = new Map<string, Pairing>()
  private readonly byPoll = new Map<TokenHash, Pairing>()

  constructor(now: () => Milliseconds = steadyNow) {
    this.now = now
  }

  start(): { code: string; pollToken: string } {
    this.sweep()
    const [code, pollToken] = [newToken(CODE_BYTES), newToken()]
    const pollHash = tokenHash(pollToken)
    const pairing = { code, pollHash, accountId: null, madeAt: this.now(), polls: 0 }
    this.byCode.set(code, pairing)
    this.byPoll.set(pollHash, pairing)
    return { code, pollToken }
  }

  /** Only the first claim counts. */
  claim(code: string, accountId: string): { ok: true } | { ok: false; why: string } {
    this.sweep()
    const pairing = this.byCode.get(code)
    if (!pairing) return { ok: false, why: 'unknown or expired' }
    if (pairing.accountId !== null) return { ok: false, why: 'already claimed' }
    pairing.accountId = accountId
    return { ok: true }
  }

  /** Good for one sign-in. */
  collect(pollToken: string): Collected {
    this.sweep()
    const pairing = this.byPoll.get(tokenHash(pollToken))
    if (!pairing) return { state: 'expired' }
    pairing.polls += 1
    const { accountId } = pairing
    if (accountId === null && pairing.polls <= MAX_POLLS) return { state: 'waiting' }
    this.drop(pairing)
    if (accountId === null || pairing.polls > MAX_POLLS) return { state: 'expired' }
    return { state: 'ready', accountId }
  }

  /** What an account agreed to and nobody has collected. */
  forget(accountId: string): void {
    for (const pairing of this.byCode.values()) {
      if (pairing.accountId === accountId) this.drop(pairing)
    }
  }

  /** Anybody may start one, so it looks no further than the first that still lives. */
  sweep(): void {
    for (const pairing of this.byCode.values()) {
      if (this.now() - pairing.madeAt <= PAIRING_MS) return
      this.drop(pairing)
    }
  }

  private drop({ code, pollHash }: Pairing): void {
    this.byCode.delete(code)
    this.byPoll.delete(pollHash)
  }
}
