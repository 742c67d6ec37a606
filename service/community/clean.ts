import { cutText } from '../../engine/character/text.ts'
import { text } from '../../ground/input/read.ts'
import { LIMITS } from './boards.ts'

/** Controls but for tab and line feed, zero-width signs, and marks that turn the direction of the words around them. */
const UNSEEN = /(?![\t\n\u0080-\u009f])\p{Cc}|[\u200b-\u200f\u202a-\u202e\u2066-\u2069]/gu

/** Every text of the forum comes through here. `length` is in UTF-16 code units. */
export function clean(value: unknown, length: number): string {
  const written = text(value).replace(/\r\n?/g, '\n').replace(UNSEEN, '').trim()
  return cutText(written, length)
}

/** An http or https address; empty without one, null for anything else. */
export function cleanLink(value: unknown): string | null {
  const written = clean(value, LIMITS.link)
  if (!written) return ''
  const address = URL.canParse(written) ? new URL(written) : null
  return address && /^https?:$/.test(address.protocol) ? address.href : null
}
