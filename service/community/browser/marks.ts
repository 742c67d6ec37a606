// Forum text, taken apart. Only what is meant stands in it as a mark; everything else stays the characters that were
// typed.

export interface Block {
  kind: 'list' | 'quote' | 'paragraph'
  /** Without the marks that make them a list or a quote. */
  lines: string[]
}

export type Mark =
  | { kind: 'text' | 'code' | 'bold' | 'italic'; words: string }
  /** To http or https, and nothing else. */
  | { kind: 'link'; words: string; address: string }

const LISTED = /^\s*[-*] /
const QUOTED = /^>\s?/

export function blocksOf(text: string): Block[] {
  return text.split(/\n{2,}/).map((block) => {
    const lines = block.split('\n')
    const without = (sign: RegExp) => lines.map((line) => line.replace(sign, ''))
    if (lines.every((line) => LISTED.test(line))) return { kind: 'list', lines: without(LISTED) }
    if (lines.every((line) => QUOTED.test(line))) return { kind: 'quote', lines: without(QUOTED) }
    return { kind: 'paragraph', lines }
  })
}

/** Marks don't nest. */
export function marksOf(line: string): Mark[] {
  const marks: Mark[] = []
  const linkAt = linkFinder(line)
  const found = /`(?<code>[^`]+)`|\*\*(?<bold>[^*]+)\*\*|\*(?<italic>[^*]+)\*|\[/g
  let done = 0
  const add = (mark: Mark, start: number, end: number) => {
    if (start > done) marks.push({ kind: 'text', words: line.slice(done, start) })
    marks.push(mark)
    done = end
  }
  for (let match = found.exec(line); match; match = found.exec(line)) {
    const { index, groups: { code, bold, italic } = {} } = match
    const end = found.lastIndex
    if (code) add({ kind: 'code', words: code }, index, end)
    else if (bold) add({ kind: 'bold', words: bold }, index, end)
    else if (italic) add({ kind: 'italic', words: italic }, index, end)
    else {
      const link = linkAt(index)
      if (!link) continue
      found.lastIndex = link.end
      add({ kind: 'link', words: link.words, address: link.address }, index, link.end)
    }
  }
  if (done < line.length) marks.push({ kind: 'text', words: line.slice(done) })
  return marks
}

/**
 * Reads the link that begins at a "[", if one does. As a pattern that takes the square of a line of brackets, and
 * somebody's page stands still; this looks once for what stands next, as long as places only go up.
 */
function linkFinder(line: string) {
  const closing = nextOf(line, /\]/g)
  const ending = nextOf(line, /\)/g)
  const gap = nextOf(line, /\s/g)
  const scheme = /\]\(https?:\/\//iy
  return (open: number) => {
    const close = closing(open + 1)
    scheme.lastIndex = close
    if (close === open + 1 || !scheme.test(line)) return null
    const host = scheme.lastIndex
    const end = ending(host)
    if (end === host || end === line.length || gap(host) < end) return null
    return { words: line.slice(open + 1, close), address: line.slice(close + 2, end), end: end + 1 }
  }
}

/** Where a sign stands next; the line's end, where there is none. */
function nextOf(line: string, sign: RegExp) {
  let at = -1
  return (from: number): number => {
    if (at < from) {
      sign.lastIndex = from
      at = sign.exec(line)?.index ?? line.length
    }
    return at
  }
}
