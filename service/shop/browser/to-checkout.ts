// A payment is heard of some seconds after its buyer has left the checkout. So the shop that they come back to asks
// again for a while: nobody should find the button still there, and pay twice.
import type { Milliseconds } from '../../../protocol/basics.ts'

const WENT = 'quorvell:checkout'
/** After the page has opened. */
const AGAIN: readonly Milliseconds[] = [2_000, 5_000, 10_000, 20_000, 40_000, 60_000]

export function toCheckout(address: string): void {
  sessionStorage.setItem(WENT, 'yes')
  location.assign(address)
}

export function onceBack(look: () => void): void {
  if (!wentToCheckout()) return
  sessionStorage.removeItem(WENT)
  for (const later of AGAIN) setTimeout(look, later)
}

/** Whoever lets no page keep anything can't be signed in either. */
function wentToCheckout(): boolean {
  try {
    return sessionStorage.getItem(WENT) !== null
  } catch {
    return false
  }
}
