// The one road from this page to the computer and to the service. The page itself asks nobody else.
import type { Bridge } from '../bridge-contract.ts'

declare const quorvell: Bridge

export const app = quorvell

/** What the app answered; null when the call itself fell over, which counts as "that didn't work" everywhere. */
export function answered<Answer>(call: Promise<Answer>): Promise<Answer | null> {
  return call.catch(() => null)
}

/** Why something didn't work, in the app's own words where it has any. */
export function reason(answer: object | null, otherwise: string): string {
  const said = answer && 'error' in answer ? answer.error : ''
  return typeof said === 'string' && said ? said : otherwise
}
