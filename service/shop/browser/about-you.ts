// What the page says above its shelves: who is looking, whether anything can be paid for, and what is theirs already.

import { dateOf } from '../../../ground/browser/dates.ts'
import { ask } from '../../../ground/browser/dialog.ts'
import { type Child, make } from '../../../ground/browser/elements.ts'
import { leadingBack } from '../../../ground/browser/leading-back.ts'
import { post } from '../../../ground/browser/requests.ts'
import { said, say, waitBeside } from '../../../ground/browser/say.ts'
import { underWay } from '../../../ground/browser/under-way.ts'
import { isGift, type ShopCatalog, type ShopPick } from '../../../protocol/shop.ts'
import { reloadSoon } from './buying.ts'

type Account = NonNullable<ShopCatalog['account']>

export function whoLine({ accountsOn, account }: ShopCatalog, home: string): Child[] {
  if (!accountsOn) return ['This server has no accounts, so nothing can be bought here.']
  if (account) return [`Signed in as ${account.username} · ${account.tierName}`]
  return [
    'Not signed in · ',
    make('a', { href: leadingBack(home) }, 'Sign in'),
    ' to buy anything.',
  ]
}

export function notice({ open, test }: ShopCatalog): Child {
  if (test) {
    const words =
      'TEST MODE — checkouts succeed and no money is taken. Never leave this on for the public site.'
    return make('p', { class: 'notice', 'data-look': 'warn' }, words)
  }
  const closed =
    'Payments aren’t open yet. Look around as much as you like — pressing Buy or Subscribe charges nothing, it only tells us you’re interested.'
  return !open && make('p', { class: 'notice' }, closed)
}

/** Whoever has paid reads it until what they bought is theirs, and needn't wonder whether to pay again. */
export function awaitedBox({ account }: ShopCatalog, help: string): Child {
  if (!account?.awaited) return null
  const words = `${account.awaited} Still missing tomorrow? `
  const link = make('a', { href: help }, 'Ask us')
  return make('p', { class: 'notice', role: 'status' }, words, link, '.')
}

export function pickBox(pick: ShopPick | null): Child {
  if (!pick) return null
  const tiers = pick.weeks.map(({ name, weeks }) => `${name} ${span(weeks)}`).join(' · ')
  const yours = pick.yoursUntil && `It’s yours to use until ${dateOf(pick.yoursUntil)}.`
  return make(
    'section',
    { class: 'card pick' },
    make('b', {}, make('i', { class: 'sign' }, '🌟'), ` This month’s community pick: ${pick.name}`),
    pick.description && make('p', { class: 'muted' }, pick.description),
    make('p', { class: 'small' }, `Included with ${tiers}.`),
    yours && make('p', { class: 'said', 'data-look': 'good' }, yours),
  )
}

function span(weeks: number): string {
  if (weeks >= 4) return 'all month'
  return weeks === 1 ? '1 week' : `${weeks} weeks`
}

export function membershipBox(
  { account }: ShopCatalog,
  reload: (done: string) => Promise<void>,
  done: string,
): Child {
  const line = said()
  if (!account?.subscription) {
    if (!done) return null
    say(line, done, 'good')
    return make('section', { class: 'card', 'data-id': 'membership' }, line)
  }
  const { tierName, subscription, next } = account
  if (isGift(subscription)) {
    const end = subscription.until ? `, until ${dateOf(subscription.until)}` : ''
    return make(
      'section',
      { class: 'card' },
      make('p', {}, 'Your membership: ', make('b', {}, tierName), `${end}. It was given to you.`),
    )
  }
  const { tierName: ownName = tierName } = subscription
  const isCovered = subscription.tier !== account.tier
  async function cancel(): Promise<void> {
    const sure = await ask({
      title: `End your ${ownName} membership?`,
      text: 'You keep everything you made.',
      action: 'End it',
      decline: 'Keep it',
      danger: true,
    })
    if (!sure) return
    await underWay(button, async () => {
      const answer = await waitBeside(line, post('/api/shop/cancel', {}))
      if ('error' in answer) return say(line, answer.error, 'bad')
      say(line, answer.message, 'good')
      await reloadSoon(() => reload(answer.message))
    })
  }
  const button = make(
    'button',
    { type: 'button', class: 'button', 'data-look': 'quiet', click: cancel },
    'Cancel membership',
  )
  const paid = `, paid by the ${subscription.interval}.`
  return make(
    'section',
    { class: 'card', 'data-id': 'membership' },
    isCovered && make('p', {}, 'You were given ', make('b', {}, tierName), ' for now.'),
    make(
      'p',
      {},
      isCovered ? 'You also have: ' : 'Your membership: ',
      make('b', {}, ownName),
      paid,
    ),
    next && make('p', { class: 'small' }, comesBack(next)),
    button,
    line,
  )
}

function comesBack({ tierName, until }: NonNullable<Account['next']>): string {
  return `When it ends you have ${tierName} again${until ? `, until ${dateOf(until)}` : ''}.`
}
