import { make } from './elements.ts'

export function field(label: string, input: HTMLElement): HTMLElement {
  return make('div', { class: 'field' }, make('label', {}, make('span', {}, label), input))
}
