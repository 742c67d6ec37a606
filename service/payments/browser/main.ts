import { part } from '../../../ground/browser/elements.ts'
import { read } from '../../../ground/browser/requests.ts'

/** As much of the processor's script as this page uses. */
interface Paddle {
  Environment: { set(environment: 'sandbox'): void }
  Initialize(options: { token: string }): void
  Checkout: { open(options: { transactionId: string }): void }
}

declare global {
  interface Window {
    /** Missing when something blocked it. */
    Paddle?: Paddle
  }
}

const heading = part('heading', HTMLElement)
const note = part('note', HTMLElement)

/** The checkout lies over the page, or there will be none. */
function rest(title: string, words: string): void {
  part('ring', HTMLElement).hidden = true
  part('back', HTMLElement).hidden = false
  heading.textContent = title
  note.textContent = words
}

async function open(): Promise<void> {
  const transactionId = new URLSearchParams(location.search).get('_ptxn')
  if (!transactionId) {
    return rest(
      'Nothing to pay for',
      'This page opens by itself when you buy something. Start from the shop.',
    )
  }
  if (!/^txn_[a-z0-9]+$/i.test(transactionId)) {
    return rest(
      'That link looks wrong',
      'Start again from the shop and it will bring you back here.',
    )
  }
  const { Paddle } = window
  if (!Paddle) {
    return rest(
      'The checkout could not load',
      'Something blocked it -- an ad blocker or a strict privacy setting can. Try again, or turn shields off for this page.',
    )
  }
  const client = await read('/api/paddle/client')
  if ('error' in client) throw new Error(client.error)
  if (!client.ready) {
    return rest('Payments are not open', 'Nothing has been charged. Please try again later.')
  }
  if (client.sandbox) Paddle.Environment.set('sandbox')
  Paddle.Initialize({ token: client.token })
  Paddle.Checkout.open({ transactionId })
  rest('Checkout', note.textContent ?? '')
}

open().catch(() => {
  rest('The checkout could not start', 'Nothing has been charged. Please try again.')
})
