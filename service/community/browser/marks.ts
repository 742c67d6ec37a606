// Forum text, taken apart. Only what is meant stands in it as a mark; everything else stays the characters that were
// typed.

import { linkFinder, nextOf } from '../links.ts'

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
  const gap = nextOf(line, /\s/g)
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
      if (!link?.words || !/^https?:\/\/./i.test(link.address) || gap(link.start) < link.end)
        continue
      found.lastIndex = link.end
      add({ kind: 'link', words: link.words, address: link.address }, index, link.end)
    }
  }
  if (done < line.length) marks.push({ kind: 'text', words: line.slice(done) })
  return marks
}
