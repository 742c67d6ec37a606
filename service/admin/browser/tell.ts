// Two lines that tell what came of something. The message line has its place under the accounts, the problem line at
// the foot of the page, and a new sentence is held in view wherever one looks.

import { part } from '../../../ground/browser/elements.ts'
import { say as write } from '../../../ground/browser/say.ts'
import type { Milliseconds } from '../../../protocol/basics.ts'

/** Long enough to be read. Afterwards it lies over nothing that somebody wants to press. */
const IN_VIEW: Milliseconds = 10_000

const message = part('said', HTMLElement)
const trouble = part('problem', HTMLElement)
let settling: ReturnType<typeof setTimeout> | undefined

/** Each sentence takes the place of the last. */
export function say(sentence: string, look: 'good' | 'bad' = 'good'): void {
  // Held in view first: it has to be seen, and nobody is taken away from the row that they work on.
  message.dataset.new = ''
  write(message, sentence, look)
  clearTimeout(settling)
  settling = setTimeout(settle, IN_VIEW)
}

/** What went wrong with the page itself, or with a change to an account. Without a sentence the line is empty again. */
export function problem(sentence = ''): void {
  write(trouble, sentence, 'bad')
  // Beside a refusal, an older success would read like its answer.
  if (sentence) settle()
}

function settle(): void {
  delete message.dataset.new
}
