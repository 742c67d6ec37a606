// What a notification of the processor means here. Only two of its many kinds mean anything, so that a kind it adds
// one day can neither grant nor end a membership.
import type {
  IEventsResponse,
  ISubscriptionNotificationResponse,
  ITransactionNotificationResponse,
  TransactionOrigin,
} from '@paddle/paddle-node-sdk'
import { list, record, text } from '../../../ground/input/read.ts'
import type { IsoTime } from '../../../protocol/index.ts'
import type { Told } from './calls.ts'

export interface Meaning {
  kind: 'paid' | 'cancelled'
  /** The two ids that our checkout sent along. */
  accountId: string | null
  orderId: string | null
  eventId: string
  /** The processor's subscription; a thing that is paid once has none. */
  paddleId: string | null
  customerId: string | null
  periodEndsAt: IsoTime | null
  paidAt: IsoTime | null
  /** What was paid for, by the processor's prices; null when it names nothing. */
  priceIds: string[] | null
}

const KINDS = new Map<unknown, Meaning['kind']>([
  ['transaction.completed', 'paid'],
  ['subscription.canceled', 'cancelled'],
])

/** A transaction that only takes down another card. It completes like any other, and pays for no time. */
const CARD_CHANGE: TransactionOrigin = 'subscription_payment_method_change'

/** A transaction or a subscription; the first may bring its customer whole. */
type About = Told<
  ITransactionNotificationResponse & ISubscriptionNotificationResponse & { customer: unknown }
>

export function meaningOf(event: unknown): Meaning | null {
  const told: Told<IEventsResponse> = record(event)
  const kind = KINDS.get(told.event_type)
  if (!kind) return null
  const data: About = record(told.data)
  if (data.origin === CARD_CHANGE) return null
  const ours = record(data.custom_data)
  const period = record(data.current_billing_period ?? data.billing_period)
  const { items } = data
  return {
    kind,
    accountId: text(ours.accountId) || null,
    orderId: text(ours.orderId) || null,
    eventId: text(told.event_id),
    paddleId: text(kind === 'cancelled' ? data.id : data.subscription_id) || null,
    customerId: text(data.customer_id) || text(record(data.customer).id) || null,
    periodEndsAt: time(data.next_billed_at) ?? time(period.ends_at),
    paidAt: kind === 'paid' ? (time(data.billed_at) ?? time(told.occurred_at)) : null,
    priceIds: Array.isArray(items)
      ? list(items).map(
          (item) => text(record(record(item).price).id) || text(record(item).price_id),
        )
      : null,
  }
}

/** In the one form in which times can be compared as text. */
function time(value: unknown): IsoTime | null {
  const read = Date.parse(text(value))
  return Number.isNaN(read) ? null : new Date(read).toISOString()
}
