// Draws what people write in the forum. Their words become text and never markup.
import { make } from '../../../ground/browser/elements.ts'
import { blocksOf, type Mark, marksOf } from './marks.ts'

export function render(text = ''): HTMLElement {
  const blocks = blocksOf(text).map(({ kind, lines }) => {
    if (kind === 'list') {
      return make('ul', {}, ...lines.map((line) => inline(line, make('li'))))
    }
    const block = make(kind === 'quote' ? 'blockquote' : 'p')
    lines.forEach((line, place) => {
      if (place > 0) block.append(make('br'))
      inline(line, block)
    })
    return block
  })
  return make('div', { class: 'prose' }, ...blocks)
}

/** Draws one line into an element, behind what it holds. */
export function inline<Into extends Element>(line: string, into: Into): Into {
  into.append(...marksOf(line).map(drawn))
  return into
}

function drawn(mark: Mark): Node | string {
  switch (mark.kind) {
    case 'text':
      return mark.words
    case 'code':
      return make('code', {}, mark.words)
    case 'bold':
      return make('strong', {}, mark.words)
    case 'italic':
      return make('em', {}, mark.words)
    case 'link':
      return strangersLink(mark.address, mark.words)
  }
}

/** Where a stranger's link leads is nothing that we recommend, and the page there learns nothing of ours. */
export function strangersLink(address: string, words = address): Node | string {
  if (!/^https?:\/\//i.test(address)) return words
  return make('a', { href: address, target: '_blank', rel: 'nofollow noopener ugc' }, words)
}
