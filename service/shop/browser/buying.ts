import { ask } from '../../../ground/browser/dialog.ts'
import { make } from '../../../ground/browser/elements.ts'
import { post } from '../../../ground/browser/requests.ts'
import { say, waitBeside } from '../../../ground/browser/say.ts'
import { underWay } from '../../../ground/browser/under-way.ts'
import type { Milliseconds } from '../../../protocol/basics.ts'
import { toCheckout } from './to-checkout.ts'

/** What a button to buy something needs to know of its page. */
export interface Buying {
  accountsOn: boolean
  signedIn: boolean
  /** Where they sign in, and find back from. */
  signIn: string
  /** Where they keep their addresses. */
  profile: string
  reload: () => Promise<void>
}

interface Wish {
  itemId: string
  words: string
  look?: string
  owned: boolean
}

/** Long enough to read what was said. */
const UNTIL_RELOAD: Milliseconds = 1200

/** Afterwards the page asks the server what is true now. */
export async function reloadSoon(reload: () => unknown): Promise<void> {
  await new Promise((read) => setTimeout(read, UNTIL_RELOAD))
  await reload()
}

/** What comes of pressing it is told on the line. */
export function buyButton(
  { itemId, words, look, owned }: Wish,
  line: HTMLElement,
  { accountsOn, signedIn, signIn, profile, reload }: Buying,
): HTMLButtonElement {
  async function buy(sure: boolean): Promise<void> {
    if (!signedIn) {
      say(line, 'Sign in first — what you buy goes on your account.', 'bad')
      return line.append(' ', make('a', { href: signIn }, 'Sign in'))
    }
    const send = () => waitBeside(line, post('/api/shop/checkout', { itemId, sure }))
    const answer = await underWay(button, send)
    if (!answer) return
    if ('redirect' in answer) return toCheckout(answer.redirect)
    if ('asks' in answer) {
      const question = { title: 'Change your membership?', text: answer.asks }
      const goesOn = await ask({ ...question, action: 'Change it', decline: 'Keep mine' })
      return goesOn ? buy(true) : undefined
    }
    if ('error' in answer) {
      say(line, answer.error, 'bad')
      // There they add where bills go, or have the link sent again that confirms their email.
      if (answer.needsAddress || answer.status === 403) {
        line.append(' ', make('a', { href: profile }, 'Open your profile'))
      }
      return
    }
    say(line, answer.message, answer.ok ? 'good' : '')
    if (answer.ok) await underWay(button, () => reloadSoon(reload))
  }
  const button = make(
    'button',
    {
      type: 'button',
      class: 'button',
      'data-look': look,
      disabled: owned || !accountsOn,
      click: () => buy(false),
    },
    words,
  )
  return button
}
