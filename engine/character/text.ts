/** A value as text. What has no plain text (a list, a record, nothing) is empty, never an error. */
export function textOf(value: unknown): string {
  if (typeof value === 'string') return value
  return typeof value === 'number' || typeof value === 'boolean' ? String(value) : ''
}

/** The same text, without all that it was cut from: that would stay in memory for as long as this does. */
export function alone(cut: string): string {
  return ` ${cut}`.slice(1)
}

/** At most `length` UTF-16 code units, and never half of a character that takes two. */
export function cutText(text: string, length: number): string {
  const cut = text.slice(0, length)
  return alone(text.length > length && /[\uD800-\uDBFF]$/.test(cut) ? cut.slice(0, -1) : cut)
}

/** A name without line breaks, and without marks that turn the direction of the words around it. */
export function inOneLine(name: string): string {
  return name.replace(/[\p{Cc}\p{Bidi_Control}\u2028\u2029]/gu, '')
}

/** How a value is compared where a person may have typed it: case and outer blanks don't count. */
export function plainText(value: unknown): string {
  return textOf(value).trim().toLowerCase()
}
