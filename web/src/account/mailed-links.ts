// The service's mails lead to the first page, each with one key in the address that says what it asks for.
import type { PublicAccount } from '../../../protocol/accounts.ts'
import type { Sent } from '../../../protocol/service.ts'
import { postJson } from '../service/post-json.ts'
import { dropQuery } from './page-address.ts'

interface HandledLink {
  /** Whom the link was about. Whether anybody is signed in to it here is another matter. */
  account: PublicAccount | null
  /** What to tell whoever opened it. */
  message: string
  signedIn?: true
  signedOut?: true
}

const FAILED = 'That link didn’t work.'
const failed = (message: string): HandledLink => ({ account: null, message })

/** Any website can lead here, with a link of its own that would sign somebody out, or into its own account. */
async function openLink<Address extends '/api/auth/magic/use' | '/api/auth/email/undo'>(
  address: Address,
  body: Sent<Address>,
  question: string,
) {
  const answer = await postJson(address, { ...body, sure: false }, FAILED)
  if (!('signsOut' in answer)) return answer
  const agrees = confirm(`You’re signed in as ${answer.signsOut}. ${question}`)
  return agrees ? postJson(address, body, FAILED) : { error: '' }
}

/** What is done as soon as somebody opens the link. Of several in one address the first is done alone. */
const LINKS: Record<string, (token: string) => Promise<HandledLink>> = {
  async signin(token) {
    const question = 'Sign in with this link instead? Do that only if you asked for it.'
    const answer = await openLink('/api/auth/magic/use', { token, trustDevice: true }, question)
    if ('error' in answer) return failed(answer.error)
    return { account: answer.account, message: 'Signed in from your email link.', signedIn: true }
  },
  async 'confirm-email'(token) {
    const answer = await postJson('/api/auth/email/confirm', { token }, FAILED)
    if ('error' in answer) return failed(answer.error)
    const message = 'Your account is on its new address now. The old one has been told.'
    return { account: answer.account, message }
  },
  async 'cancel-email'(token) {
    const answer = await postJson('/api/auth/email/cancel', { token }, FAILED)
    return 'error' in answer ? failed(answer.error) : { account: null, message: answer.message }
  },
  async 'undo-email'(token) {
    const question = 'Take the old address back with this link? It signs you out here.'
    const answer = await openLink('/api/auth/email/undo', { token }, question)
    if ('error' in answer) return failed(answer.error)
    return { account: null, message: answer.message, signedOut: true }
  },
}

const KEYS = [...Object.keys(LINKS), 'forgot', 'reset', 'verify']

/** Whoever opened a mailed link came for that, and not for the game they last sat at. */
export function hasMailedLink(search: string): boolean {
  const query = new URLSearchParams(search)
  return KEYS.some((key) => query.get(key))
}

export async function handleEmailLink(): Promise<HandledLink | { forgot: true } | null> {
  const query = new URLSearchParams(location.search)
  for (const [key, use] of Object.entries(LINKS)) {
    const token = query.get(key)
    if (!token) continue
    dropQuery()
    return use(token)
  }
  if (!query.get('forgot')) return null
  dropQuery()
  return { forgot: true }
}
