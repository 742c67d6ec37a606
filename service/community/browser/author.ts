// Who somebody is, in a line.

import { type Child, make } from '../../../ground/browser/elements.ts'
import type { Author } from '../../../protocol/forum.ts'

type Face = Pick<Author, 'name' | 'avatar'>
type Standing = Pick<Author, 'tags' | 'tier' | 'tierName'>

/** A round picture, or the name's first letter where there is none. */
export function avatar({ name, avatar }: Face, big = false): HTMLElement {
  const face = { class: 'face', 'data-size': big && 'big' }
  const [first = '?'] = name.toUpperCase()
  const letter = make('span', { ...face, 'aria-hidden': 'true' }, first)
  if (!avatar) return letter
  // It may have been taken away meanwhile.
  const error = () => picture.replaceWith(letter)
  const picture = make('img', { ...face, src: avatar, alt: '', error })
  return picture
}

export function tags({ tags, tier, tierName }: Standing): Child[] {
  const worn = tags.map((tag) => [tag.toLowerCase(), tag] as const)
  if (tier !== 'free') worn.push([tier, tierName])
  return worn.map(([look, words]) => make('span', { class: 'role', 'data-look': look }, words))
}

export const statusLine = ({ status }: Author): Child =>
  status && make('span', { class: 'status' }, status)

export function author(person: Author, withStatus = false): HTMLElement {
  return make(
    'span',
    { class: 'by' },
    avatar(person),
    make('b', {}, person.name),
    ...tags(person),
    withStatus && statusLine(person),
  )
}
