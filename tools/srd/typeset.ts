// Signs in running text as a book sets them: "−2 AC", "levels 3–5". Keys, names and dice stay as they are.

const WORDS: readonly string[] = ['description', 'higher', 'summons', 'text']

function signs(text: string): string {
  return text.replace(/(^|[\s(])-(?=\d)/g, '$1−').replace(/(?<![\dd])(\d+)-(?=\d)/g, '$1–')
}

/** The same record, with every text that people read set properly, however deep it lies. */
export function typeset<T>(value: T): T
export function typeset(value: unknown): unknown {
  if (Array.isArray(value)) return value.map((one) => typeset(one))
  if (typeof value !== 'object' || value === null) return value
  return Object.fromEntries(
    Object.entries(value).map(([member, inner]) => [
      member,
      typeof inner === 'string' && WORDS.includes(member) ? signs(inner) : typeset(inner),
    ]),
  )
}
