// Sign-ins that wait for a mailed code: the password was right, and the browser is new to the account. They live
// in memory only, and so does the key without which no guess at a code can be tried.
import { createHmac, randomBytes, randomInt, timingSafeEqual } from 'node:crypto'
import { steadyNow } from '../../../ground/clock.ts'
import { newToken } from '../../../ground/secrets/tokens.ts'
import { CODE_DIGITS, type Milliseconds } from '../../../protocol/index.ts'

const CODE_MS: Milliseconds = 10 * 60_000
const CODE_ATTEMPTS = 5
const ID_BYTES = 18

interface Challenge {
  accountId: string
  /** Whether the sign-in that waits is one to remember. */
  remember: boolean
  sealed: Buffer
  expires: Milliseconds
  tries: number
}

export class Challenges {
  private readonly key = randomBytes(32)
  private readonly challenges = new Map<string, Challenge>()
  private readonly ofAccount = new Map<string, string>()
  private readonly ttlMs: Milliseconds
  private readonly attempts: number

  constructor({ ttlMs = CODE_MS, attempts = CODE_ATTEMPTS } = {}) {
    this.ttlMs = ttlMs
    this.attempts = attempts
  }

  /** Replaces an earlier one, so that an inbox never holds two working codes. The code is for the mail alone. */
  create(accountId: string, { remember = false } = {}): { id: string; code: string } {
    this.forget(accountId)
    const id = newToken(ID_BYTES)
    const code = String(randomInt(10 ** CODE_DIGITS)).padStart(CODE_DIGITS, '0')
    const expires = steadyNow() + this.ttlMs
    this.challenges.set(id, { accountId, remember, sealed: this.seal(id, code), expires, tries: 0 })
    this.ofAccount.set(accountId, id)
    return { id, code }
  }

  /** Whose sign-in a typed code finishes. Whatever is wrong with it, the answer is the same nothing. */
  check(id: string, typed: string): Pick<Challenge, 'accountId' | 'remember'> | null {
    const challenge = this.challenges.get(id)
    if (!challenge) return null
    const { accountId, remember, sealed, expires } = challenge
    if (steadyNow() > expires) {
      this.forget(accountId)
      return null
    }
    challenge.tries += 1
    const code = typed.replace(/\D/g, '').slice(0, CODE_DIGITS)
    const right = code.length === CODE_DIGITS && timingSafeEqual(sealed, this.seal(id, code))
    if (right || challenge.tries >= this.attempts) this.forget(accountId)
    return right ? { accountId, remember } : null
  }

  forget(accountId: string): void {
    this.challenges.delete(this.ofAccount.get(accountId) ?? '')
    this.ofAccount.delete(accountId)
  }

  private seal(id: string, code: string): Buffer {
    return createHmac('sha256', this.key).update(`${id}:${code}`).digest()
  }
}
