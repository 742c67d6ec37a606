import { make } from '../../../ground/browser/elements.ts'

/** An emoji that belongs to a text, without its noise. */
export const sign = (emoji: string) => make('i', { class: 'sign' }, emoji)
