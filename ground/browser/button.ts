import { make } from './elements.ts'

type Look = 'main' | 'plain' | 'quiet' | 'remove'

export function button(
  look: Look,
  words: string,
  click: () => unknown,
  title?: string,
): HTMLButtonElement {
  const attributes = { type: 'button', class: 'button', 'data-look': look, title, click }
  return make('button', attributes, words)
}
