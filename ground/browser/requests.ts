// How a page of the service asks the service. Every question is answered: when the server refuses, sends something
// unreadable or can't be reached, there is a sentence in `error` to show. So a page needs only one look:
// `if ('error' in answer) show(answer.error)`.
import type { ForumPictures } from '../../protocol/forum.ts'
import type {
  Answered,
  PostAddress,
  ReadAddress,
  Sent,
  ServiceReads,
  ServiceRefusal,
} from '../../protocol/service.ts'

const WENT_WRONG = 'Something went wrong.'
const OUT_OF_REACH = 'Quorvell can’t be reached. Check your connection, then try again.'

export function post<Address extends PostAddress>(
  address: Address,
  payload: Sent<Address>,
): Promise<Answered<Address> | ServiceRefusal> {
  return ask(address, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(payload),
  })
}

/** Sends a picture as it is. */
export function upload<Address extends keyof ForumPictures>(
  address: Address,
  picture: File,
): Promise<ForumPictures[Address] | ServiceRefusal> {
  const type = picture.type || 'application/octet-stream'
  return ask(address, { method: 'POST', headers: { 'Content-Type': type }, body: picture })
}

/** The values fill the address's own parts, such as `:id`; the others go into its query. */
export function read<Address extends ReadAddress>(
  address: Address,
  values: Record<string, string> = {},
): Promise<ServiceReads[Address] | ServiceRefusal> {
  return ask(filled(address, values))
}

async function ask<Answer>(
  address: string,
  request?: RequestInit,
): Promise<Answer | ServiceRefusal> {
  const response = await fetch(address, request).catch(() => null)
  if (!response) return { error: OUT_OF_REACH }
  const answer = await response.json().catch(() => null)
  const readable = typeof answer === 'object' && answer !== null
  if (response.ok && readable) return answer
  return { error: WENT_WRONG, ...(readable && answer), status: response.status }
}

export function filled(address: string, values: Record<string, string>): string {
  const left = new URLSearchParams(values)
  const path = address.replace(/:(\w+)/g, (_part, name: string) => {
    const value = left.get(name) ?? ''
    left.delete(name)
    return encodeURIComponent(value)
  })
  const query = String(left)
  return query ? `${path}?${query}` : path
}
