import type { Milliseconds } from '../../protocol/basics.ts'
import { make } from './elements.ts'

const SLOW: Milliseconds = 300

/** An empty line for `say`. */
export const said = () => make('p', { class: 'said', role: 'status' })

/** Tells what came of what somebody just did, beside where they did it. They needn't look for it. */
export function say(line: HTMLElement, sentence: string, look: 'good' | 'bad' | '' = ''): void {
  line.textContent = sentence
  line.dataset.look = look
  if (sentence) line.scrollIntoView({ block: 'nearest' })
}

/** The line forgets what it said before, and tells of a wait that is felt. */
export async function waitBeside<T>(line: HTMLElement, answer: Promise<T>): Promise<T> {
  say(line, '')
  const slow = setTimeout(() => say(line, 'One moment…'), SLOW)
  try {
    return await answer
  } finally {
    clearTimeout(slow)
  }
}
