/** A value as text. What has no plain text (a list, a record, nothing) is empty, never an error. */
export function textOf(value: unknown): string {
  if (typeof value === 'string') return value
  return typeof value === 'number' || typeof value === 'boolean' ? String(value) : ''
}

/** At most `length` UTF-16 code units, and never half of a character that takes two. */
export function cutText(text: string, length: number): string {
  if (text.length <= length) return text
  const cut = text.slice(0, length)
  return /[\uD800-\uDBFF]$/.test(cut) ? cut.slice(0, -1) : cut
}

/** Whether two values read the same to a person: case and outer blanks don't count. */
export function sameText(a: unknown, b: unknown): boolean {
  return a === b || textOf(a).trim().toLowerCase() === textOf(b).trim().toLowerCase()
}
