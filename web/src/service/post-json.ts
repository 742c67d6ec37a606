// How the page asks the service. A refusal is an answer with an `error`, so one look tells the two apart:
// `if ('error' in answer) show(answer.error)`.
import type {
  Answered,
  PostAddress,
  ReadAddress,
  Sent,
  ServiceReads,
  ServiceRefusal,
} from '../../../protocol/service.ts'

const OUT_OF_REACH = 'The server can’t be reached. Check your connection, then try again.'

/** Rejects only when nobody answers. `otherwise` is said for a refusal that brings no sentence of its own. */
export async function postJson<Address extends PostAddress>(
  address: Address,
  body: Sent<Address>,
  otherwise = 'That didn’t work.',
  send = fetch,
): Promise<Answered<Address> | ServiceRefusal> {
  const response = await send(address, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  })
  const answer = await response.json().catch(() => null)
  return response.ok && answer ? answer : { error: otherwise, ...answer }
}

/** For somebody who waits in front of a form: that nobody answers is a sentence too. */
export const ask: typeof postJson = (...question) =>
  postJson(...question).catch(() => ({ error: OUT_OF_REACH }))

/** Null when it is refused; rejects when nobody answers, or nobody who knows the address. */
export async function getJson<Address extends ReadAddress>(
  address: Address,
): Promise<ServiceReads[Address] | null> {
  const response = await fetch(address)
  return response.ok ? response.json() : null
}
