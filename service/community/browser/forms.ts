import { type Child, make } from '../../../ground/browser/elements.ts'
import { said, say, waitBeside } from '../../../ground/browser/say.ts'
import { underWay } from '../../../ground/browser/under-way.ts'
import type { ServiceRefusal } from '../../../protocol/service.ts'
import { PLAY } from './page.ts'

interface Sending {
  /** What its button says. */
  words: string
  look?: 'main' | 'plain'
  disabled?: boolean
  /** Beside the button. */
  more?: Child
  /** Answers what was refused, if something was. What was typed stays until it has been taken. */
  send(): Promise<ServiceRefusal | undefined>
}

/** A form that is sent once at a time, and says by its button why something wasn't taken. */
export function form(
  { words, look = 'main', disabled = false, more, send }: Sending,
  ...fields: Child[]
): HTMLFormElement {
  const line = said()
  const button = make('button', { class: 'button', 'data-look': look, disabled }, words)
  async function submit(event: Event): Promise<void> {
    event.preventDefault()
    await underWay(button, async () => {
      const refusal = await waitBeside(line, send())
      if (refusal) showError(line, refusal)
      else say(line, '')
    })
  }
  const buttons = make('div', { class: 'buttons' }, button, more)
  return make('form', { class: 'form', submit }, ...fields, buttons, line)
}

export function showError(line: HTMLElement, { error, upgrade }: ServiceRefusal): void {
  say(line, error, 'bad')
  if (upgrade) line.append(' ', make('a', { href: `${PLAY}/shop` }, 'See memberships'))
}
