import { make } from './elements.ts'

/** The line for it. */
export const said = () => make('p', { class: 'said', role: 'status' })

/** Tells what came of what somebody just did, beside where they did it. */
export function say(line: HTMLElement, sentence: string, look: 'good' | 'bad' | '' = ''): void {
  line.textContent = sentence
  line.dataset.look = look
}
