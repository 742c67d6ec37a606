/**
 * Finds the links of forum text, "[words](address)", whatever they lead to. As a pattern that takes the square of a
 * text of brackets, and every table or somebody's page stands still; this looks once for what stands next, as long as
 * places only go up.
 */
export function linkFinder(text: string) {
  const closing = nextOf(text, /\]/g)
  const ending = nextOf(text, /\)/g)
  /** The link that begins at a "[", if one does. */
  return (open: number) => {
    const close = closing(open + 1)
    if (text[close + 1] !== '(') return null
    const start = close + 2
    const end = ending(start)
    if (end === text.length) return null
    return {
      words: text.slice(open + 1, close),
      address: text.slice(start, end),
      start,
      end: end + 1,
    }
  }
}

/** Where a sign stands next; the text's end, where there is none. */
export function nextOf(text: string, sign: RegExp) {
  let at = -1
  return (from: number): number => {
    if (at < from) {
      sign.lastIndex = from
      at = sign.exec(text)?.index ?? text.length
    }
    return at
  }
}
