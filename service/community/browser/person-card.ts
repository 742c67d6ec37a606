import { button } from '../../../ground/browser/button.ts'
import { counted } from '../../../ground/browser/counted.ts'
import { type Child, fill, make } from '../../../ground/browser/elements.ts'
import { read } from '../../../ground/browser/requests.ts'
import type { PersonCard } from '../../../protocol/forum.ts'
import { avatar, tags } from './author.ts'
import { takeDownButton } from './take-down.ts'

/** A name that tells more of its bearer. */
export function personLink(name: string, redraw: () => Promise<void>): HTMLButtonElement {
  const attributes = { type: 'button', class: 'person-link', disabled: !name }
  const link = make('button', attributes, name || '?')
  if (name) link.title = `About ${name}`
  link.addEventListener('click', () => showPerson(name, link, redraw))
  return link
}

/** There is one card on the page. Asked again for the same person, it closes. */
export async function showPerson(
  name: string,
  near: Element,
  redraw: () => Promise<void>,
): Promise<void> {
  const before = document.querySelector<HTMLElement>('.person-card')
  before?.remove()
  if (before?.dataset.name === name) return
  const leave = () => {
    card.remove()
    if (near instanceof HTMLElement) near.focus()
  }
  const close = button('quiet', '✕', leave, 'Close')
  const attributes = { class: 'person-card', 'aria-live': 'polite', 'data-name': name }
  const card = make('div', attributes, close, 'Looking them up…')
  near.after(card)
  const person = await read('/api/community/person/:username', { username: name })
  fill(card, close, ...('error' in person ? [refusal(person.error)] : about(person, redraw)))
}

const refusal = (sentence: string): Child =>
  make('p', { class: 'said', 'data-look': 'bad' }, sentence)

function about(person: PersonCard, redraw: () => Promise<void>): Child[] {
  const { name, since, posts, pictures = [] } = person
  const worn = tags(person)
  return [
    make('p', { class: 'by' }, avatar(person), make('b', {}, name)),
    worn.length > 0 && make('p', { class: 'by' }, ...worn),
    make('p', {}, since ? `Here since ${since}` : 'Here a while'),
    make('p', {}, counted(posts, 'post')),
    pictures.length > 0 &&
      make('div', {}, ...pictures.map((which) => takeDownButton(name, which, redraw))),
  ]
}
