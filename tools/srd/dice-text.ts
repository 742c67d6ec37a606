// Sums of dice as text: "8d6" and twice "1d6" make "10d6".

/** `base` with `more` added `times` over; dice of the same sides run together. */
export function addDice(base: string, more: string | undefined, times: number): string {
  if (!more || times <= 0) return base
  const sums = new Map<string, number>()
  const count = (text: string, by: number) => {
    for (const term of text.split('+')) {
      const [number, sides] = term.split('d')
      const kind = sides ? `d${sides}` : ''
      sums.set(kind, (sums.get(kind) ?? 0) + Number(number || 1) * by)
    }
  }
  count(base, 1)
  count(more, times)
  return [...sums].map(([kind, number]) => `${number}${kind}`).join('+')
}
