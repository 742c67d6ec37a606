// What people bought from the pretended processor.
export interface Purchase {
  id: string
  priceId: string
  customData: { accountId: string; orderId: string }
  paid: boolean
}

export interface Subscription {
  id: string
  bought: Purchase
  status: 'active' | 'canceled'
  /** It was cancelled, and runs on until its period is over. */
  cancels: boolean
  card: string
  ends: Date
}
