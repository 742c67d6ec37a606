// One message of the line between a host and the service: JSON text, or the bytes of one.

// Browsers and Node have both, and no type that they share names them.
declare const TextDecoder: new () => { decode(bytes: Uint8Array): string }
declare const TextEncoder: new () => { encode(text: string): Uint8Array }

const decoder = new TextDecoder()
const encoder = new TextEncoder()

/** The text of a message; empty when it is none. */
export function textOf(message: unknown): string {
  if (typeof message === 'string') return message
  return message instanceof Uint8Array ? decoder.decode(message) : ''
}

/** What a message says, or null when it can't be read. */
export function parse(message: unknown): unknown {
  try {
    return JSON.parse(textOf(message))
  } catch {
    return null
  }
}

/** The JSON text, or null when it has more bytes than that or can't be written: some Nodes give up on deep nesting. */
export function write(value: unknown, maxBytes: number): string | null {
  try {
    const text = JSON.stringify(value)
    return isWithin(text, maxBytes) ? text : null
  } catch {
    return null
  }
}

export function isWithin(text: string, maxBytes: number): boolean {
  // No character has more than three bytes, so that most texts needn't be counted.
  return (
    text.length * 3 <= maxBytes ||
    (text.length <= maxBytes && encoder.encode(text).length <= maxBytes)
  )
}

/** An id: a whole number that fits into 31 bits. */
export function isId(value: unknown): value is number {
  return Number.isInteger(value) && Number(value) >= 0 && Number(value) < 2 ** 31
}

export type Unread = Record<string, unknown>

export function isRecord(value: unknown): value is Unread {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}
