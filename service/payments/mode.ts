import { env } from 'node:process'

const PROVIDERS = ['none', 'test', 'paddle'] as const

/** Closed, pretending, or for real. */
export type PaymentMode = (typeof PROVIDERS)[number]

/** Asked anew each time: the settings file may name it after the start has begun. */
export function provider(): PaymentMode {
  const named = env.QUORVELL_PAYMENTS?.toLowerCase()
  return PROVIDERS.find((each) => each === named) ?? 'none'
}

/** Whether anybody is ever charged. Until then the pages say that subscribing costs nothing. */
export const takesMoney = () => provider() === 'paddle'
