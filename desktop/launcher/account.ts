import { type Child, fill, make, part } from '../../ground/browser/elements.ts'
import type { PublicAccount, TierRecord } from '../../protocol/accounts.ts'
import type { BridgeCalls, ServerState } from '../bridge-contract.ts'
import { answered, app, reason } from './app.ts'
import { refill } from './refill.ts'
import { knowService, serviceHost } from './service.ts'
import { forgetRefusal } from './share.ts'

const GUEST = 'Playing as a guest. You can host on this machine without an account.'

const strip = part('strip', HTMLElement)
const about = part('membership', HTMLElement)
const later = part('later', HTMLElement)
const ladder = part('ladder', HTMLElement)

let account: PublicAccount | null = null
let tiers: readonly TierRecord[] = []
let selling = false
/** The browser has been opened to sign in. */
let waiting = false
/** The membership that the running games go by. */
let hostedAs: string | undefined

type Config = ReturnType<BridgeCalls['account:config']>

export async function startAccount(config: Promise<Config | null>): Promise<void> {
  knowService(await answered(app.account.service()))
  await askService(config)
  // Whoever comes back from their browser may have confirmed their address there, or joined; and a computer that had
  // no network at first may have one by now.
  addEventListener('focus', () => askService(answered(app.account.config())))
}

async function askService(config: Promise<Config | null>): Promise<void> {
  const before = account
  // Together, for a service that doesn't answer takes its time over each, and nobody can sign in before.
  const [known, me] = await Promise.all([config, answered(app.account.me())])
  // Somebody has signed in or out meanwhile, or is about to.
  if (waiting || account !== before) return
  const painted = strip.hasChildNodes()
  const shown = JSON.stringify([account, tiers, selling])
  if (known?.ok) {
    tiers = Array.isArray(known.tiers) ? known.tiers : []
    selling = known.selling === true
  }
  if (me?.ok) account = me.account ?? null
  if (painted && shown === JSON.stringify([account, tiers, selling])) return
  paintAccount()
  if (me && 'offline' in me && me.offline) {
    about.textContent = 'Offline — can’t reach the service. Hosting still works.'
  }
}

export function noteHosting({ tier }: ServerState): void {
  hostedAs = tier
  showLater()
}

/** Whoever buys a membership while they host would look for it in vain. */
function showLater(): void {
  // Lowest first.
  const place = (key?: string) => tiers.findIndex((tier) => tier.key === key)
  const had = Math.max(place(hostedAs), place('free'))
  later.hidden = hostedAs === undefined || place(account?.tier) <= had
}

function paintAccount(): void {
  forgetRefusal()
  showLater()
  if (account) {
    refill(strip, ...signedIn(account))
    fill(about, ...thanks(account))
  } else {
    refill(strip, ...signedOut())
    about.textContent = GUEST
  }
  fill(ladder, ...tiers.map(rung))
}

function signedIn({ username, tier }: PublicAccount): Child[] {
  const name = tiers.find(({ key }) => key === tier)?.name ?? 'Member'
  const signOut = async () => {
    await answered(app.account.signOut())
    account = null
    paintAccount()
  }
  return [
    make('b', { title: username }, username),
    make('span', { class: 'tag', 'data-tier': tier || 'free' }, name),
    button('quiet', 'Sign out', signOut),
  ]
}

function thanks({ emailVerified }: PublicAccount): Child[] {
  if (emailVerified) return ['Signed in. Thank you for playing.']
  const again = button('link', 'Send the link again', async () => {
    again.disabled = true
    const answer = await answered(app.account.resendConfirmation())
    again.textContent = answer?.ok ? 'Sent — check your inbox' : reason(answer, 'Couldn’t send it')
  })
  return ['Signed in — your email isn’t confirmed yet. Check your inbox. ', again]
}

function signedOut(): Child[] {
  const create = button('second', 'Create account', () => signIn('sign-up', create, enter))
  const enter = button('quiet', 'Sign in', () => signIn('sign-in', enter, create))
  return [make('span', { class: 'tag', 'data-tier': 'guest' }, 'Guest'), create, enter]
}

/** Happens in the system's browser; this page never sees a password. */
async function signIn(
  page: 'sign-up' | 'sign-in',
  pressed: HTMLButtonElement,
  other: HTMLButtonElement,
): Promise<void> {
  waiting = true
  const label = pressed.textContent
  pressed.disabled = other.disabled = true
  pressed.textContent = 'Waiting for your browser…'
  about.textContent = `We opened ${serviceHost()} in your browser. Sign in there and this will catch up by itself.`
  const cancel = button('quiet', 'Cancel', () => answered(app.account.cancelBrowserSignIn()))
  strip.append(cancel)
  cancel.focus()
  const answer = await answered(app.account.signInWithBrowser(page))
  waiting = false
  const waited = document.activeElement === cancel
  cancel.remove()
  pressed.disabled = other.disabled = false
  pressed.textContent = label
  if (waited) pressed.focus()
  if (answer?.ok) {
    account = answer.account ?? null
    paintAccount()
  } else if (answer && 'cancelled' in answer && answer.cancelled) about.textContent = GUEST
  else about.textContent = reason(answer, 'That didn’t work. Press Sign in to try again.')
}

function rung({ key, name }: TierRecord): HTMLElement {
  const yours = account?.tier === key
  const state = yours ? 'yours' : howToGet(key)
  return make('div', { class: yours && 'yours' }, make('dt', {}, name), make('dd', {}, state))
}

function howToGet(tier: TierRecord['key']): string {
  if (tier === 'guest') return 'no account'
  if (!selling) return 'not available yet'
  return tier === 'free' ? 'free' : 'in the shop'
}

function button(look: string, label: string, click: () => void): HTMLButtonElement {
  return make('button', { type: 'button', class: 'button', 'data-look': look, click }, label)
}
