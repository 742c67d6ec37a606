// What members do with their membership: end its renewal, and look after how it is paid.
import { tierFor } from '../../ground/tiers.ts'
import {
  type Answered,
  refuse,
  type ServiceRefusal,
  type Subscription,
} from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import { dayInWords } from './before-buying.ts'
import { cancellable, comingBack, endOf, layersOf } from './layers.ts'
import { provider } from './mode.ts'
import { cancelWithPaddle, emailOfCustomer, openPortal } from './paddle/calls.ts'
import { noteStopped } from './renewals.ts'
import type { Till } from './till.ts'

/** No refund, and nothing taken away: it stops the next payment. */
export async function cancel(
  till: Till,
  { id }: Pick<Account, 'id'>,
): Promise<Answered<'/api/shop/cancel'> | ServiceRefusal> {
  const account = till.accounts.peek(id)
  const record = account && cancellable(account)
  if (!record || record.status === 'ended') return refuse('You don’t have a membership to cancel.')
  if (record.status === 'ending' || !record.renews) return alreadyEnding(record)
  const isOpen = provider() === 'paddle'
  if (isOpen) {
    if (!record.paddleId) {
      return refuse(
        'We can’t find this subscription with our payment provider. Please contact support.',
      )
    }
    const stopped = await cancelWithPaddle(till.settings, record.paddleId)
    if (!stopped.ok) return stopped
  }
  // Payments may be closed by now, and what was bought before is billed all the same: then the sweep stops it.
  const ended = await noteStopped(till, id, record, { told: isOpen })
  const now = till.accounts.peek(id)
  if (!ended || !now || cancellable(now)?.via !== record.via) {
    return refuse('Your membership has just changed. Look at it again before you cancel it.')
  }
  const until = endOf(ended)
  const date = until && dayInWords(until)
  const stays = `Your membership won’t renew. It stays exactly as it is until ${date}, and nothing you have made goes anywhere.`
  const next = comingBack(now, cancellable(now))
  const then = next ? ` Then you have ${tierFor(next.tier).name} again.` : ''
  return { ok: true, until, message: stays + then }
}

function alreadyEnding({ until }: Subscription): Answered<'/api/shop/cancel'> {
  const message = 'That membership is already set to end.'
  return { ok: true, already: true, until: until ?? null, message }
}

/** A link for this one visit; the processor holds the card, so it can be changed nowhere else. */
export async function portal(
  { accounts, settings }: Pick<Till, 'accounts' | 'settings'>,
  account: Account,
): Promise<Answered<'/api/shop/portal'> | ServiceRefusal> {
  if (provider() !== 'paddle') return refuse('Payments aren’t open here.')
  if (!settings) return refuse('Payments aren’t configured.')
  const { paddleCustomerId } = account
  if (!paddleCustomerId) {
    return refuse('There’s nothing to manage yet — this account hasn’t bought anything.')
  }
  // The processor knows its customers by the address that they type at its checkout, and anybody can type another's.
  const customer = await emailOfCustomer(settings, paddleCustomerId)
  if (!customer.ok) return customer
  const holder = accounts.findByEmail(customer.email)
  if (holder?.emailVerified && holder.id !== account.id) {
    return refuse(
      'You paid with an email address that belongs to another account here. The receipts that were sent there lead to the billing page.',
    )
  }
  const named = layersOf(account).find(({ paddleId }) => paddleId)
  return openPortal(settings, paddleCustomerId, named?.paddleId)
}
