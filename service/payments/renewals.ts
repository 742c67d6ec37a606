// The end of what the processor would go on taking money for. It is told first, and only then does anything change
// here: a membership that is over here and still billed there is the one outcome that must not be. Only while payments
// are closed is a cancellation noted at once, and the sweep tells of it.
import { steadyNow } from '../../ground/clock.ts'
import type { Milliseconds, Subscription } from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import { suspension } from '../accounts/who-is-asking.ts'
import { asSubscription, billed, ending, endOf, layersOf, placeOf } from './layers.ts'
import { provider } from './mode.ts'
import { cancelWithPaddle } from './paddle/calls.ts'
import type { Till } from './till.ts'

/**
 * Stops everything that an account is still billed for, before it is deleted or staff take its membership away. Null
 * when that is done; otherwise the sentence why nothing changed.
 */
export async function stopRenewal(till: Till, { id }: Pick<Account, 'id'>): Promise<string | null> {
  // Without a processor nobody is billed; one that is only missing is no reason to let go of an account.
  if (!till.settings && provider() !== 'paddle') return null
  for (;;) {
    // Asked again each time, for something may have been bought meanwhile.
    const account = till.accounts.peek(id)
    const [next] = account ? [...billed(layersOf(account)), ...(account.toStop ?? [])] : []
    if (!next) return null
    const stopped = await cancelWithPaddle(till.settings, next)
    if (!stopped.ok) return stopped.error
    await noteStopped(till, id, { paddleId: next })
  }
}

/**
 * Writes down that a subscription doesn't renew. Answers its record, when the account still has it. What the processor
 * wasn't told yet is left to the sweep.
 */
export async function noteStopped(
  { accounts, shop }: Till,
  accountId: string,
  { paddleId, via }: Pick<Subscription, 'paddleId'> & { via?: string },
  { told = true } = {},
): Promise<Subscription | null> {
  const account = accounts.peek(accountId)
  if (!account) return null
  const layers = layersOf(account)
  const place = placeOf(layers, paddleId, via)
  const held = layers[place]
  const record =
    held?.status === 'active' ? ending(held, endOf(held) ?? new Date().toISOString()) : held
  // A payment of it may still be on the way, and must not begin a membership that nobody ends.
  shop.rememberEvent(paddleId ?? '')
  const others = account.toStop?.filter((each) => each !== paddleId)
  const toStop = told || !paddleId ? others : [...(others ?? []), paddleId]
  await accounts.update(accountId, {
    ...(record && record !== held && { subscription: asSubscription(layers.with(place, record)) }),
    ...(toStop && { toStop }),
  })
  return record ?? null
}

/** Early enough to try again, and so late that a short suspension costs nobody their membership. */
const SOON: Milliseconds = 2 * 86_400_000

/** What doesn't renew any more, and what would soon be paid again while its member is shut out. */
function unwanted(account: Account): string[] {
  const { toStop = [] } = account
  const shutOut = suspension(account)
  if (!shutOut) return [...toStop]
  const until = Math.min(shutOut.until ?? Number.POSITIVE_INFINITY, Date.now() + SOON)
  const due = layersOf(account).filter(({ renews }) => renews && Date.parse(renews) < until)
  return [...toStop, ...billed(due)]
}

/** Stops what nobody should be billed for, and answers what couldn't be stopped. The sweep tries that again. */
export async function stopLeftovers(till: Till, accountId: string): Promise<string[]> {
  const left: string[] = []
  const account = till.accounts.peek(accountId)
  for (const paddleId of account ? unwanted(account) : []) {
    const stopped = await cancelWithPaddle(till.settings, paddleId)
    if (stopped.ok) await noteStopped(till, accountId, { paddleId })
    else left.push(paddleId)
  }
  return left
}

/** After a try that the processor refused, or couldn't be reached for. */
const PAUSE: Milliseconds = 3_600_000

/** For the sweep, which comes every minute. */
export function stoppingLeftovers(till: Till): () => Promise<void> {
  let due: Milliseconds = 0
  return async () => {
    if (steadyNow() < due) return
    for (const account of till.accounts.all()) {
      const left = unwanted(account).length > 0 ? await stopLeftovers(till, account.id) : []
      if (left.length > 0) due = steadyNow() + PAUSE
    }
  }
}
