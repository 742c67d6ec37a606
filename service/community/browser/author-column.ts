import { make } from '../../../ground/browser/elements.ts'
import type { Author } from '../../../protocol/forum.ts'
import { avatar, statusLine, tags } from './author.ts'
import { bannerFor } from './banner.ts'
import { personLink } from './person-card.ts'

/** Who somebody is, beside what they wrote. */
export function authorColumn(person: Author, redraw: () => Promise<void>): HTMLElement {
  return make(
    'div',
    { class: 'author' },
    bannerFor(person),
    avatar(person, true),
    make(
      'div',
      { class: 'names' },
      personLink(person.name, redraw),
      ...tags(person),
      statusLine(person),
    ),
  )
}
