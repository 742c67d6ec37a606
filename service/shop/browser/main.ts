// Draws what the server says is for sale, and asks it for what somebody presses.

import { type Child, fill, make, part } from '../../../ground/browser/elements.ts'
import { leadingBack } from '../../../ground/browser/leading-back.ts'
import { read } from '../../../ground/browser/requests.ts'
import type { Milliseconds } from '../../../protocol/basics.ts'
import type { ServiceRefusal } from '../../../protocol/service.ts'
import type { ShopCatalog, ShopKind } from '../../../protocol/shop.ts'
import { awaitedBox, membershipBox, notice, pickBox, whoLine } from './about-you.ts'
import type { Buying } from './buying.ts'
import { freeCard, itemCard, planCard } from './cards.ts'
import { onceBack } from './to-checkout.ts'

const SECTIONS: readonly [ShopKind, string][] = [
  ['tier', 'Memberships'],
  ['system', 'Game systems'],
  ['content', 'Content'],
]

/** While somebody waits for what they have paid for. */
const EVERY: Milliseconds = 15_000

const sections = part('sections', HTMLElement)
const home = part('home', HTMLAnchorElement).href

/** The answer that the page shows. */
let answered = ''

let isWaiting = false

async function load(done = ''): Promise<void> {
  show(await read('/api/shop'), done)
}

/** Draws nothing anew that is still true: somebody may be reading it. */
async function lookAgain(): Promise<void> {
  const catalog = await read('/api/shop')
  if (!('error' in catalog) && JSON.stringify(catalog) !== answered) show(catalog)
}

function show(catalog: ShopCatalog | ServiceRefusal, done = ''): void {
  try {
    if ('error' in catalog) throw new Error(catalog.error)
    answered = JSON.stringify(catalog)
    isWaiting = Boolean(catalog.account?.awaited)
    draw(catalog, done)
  } catch {
    fill(
      sections,
      make('p', { role: 'alert' }, 'The shop couldn’t be reached. Try again in a moment.'),
    )
  }
}

/** `done` is what came of cancelling: it names a date, and stays to be read. */
function draw(catalog: ShopCatalog, done: string): void {
  fill(part('who', HTMLElement), ...whoLine(catalog, home))
  fill(part('notice', HTMLElement), notice(catalog), awaitedBox(catalog, `${home}faq#ask`))
  fill(part('pick', HTMLElement), pickBox(catalog.pick))
  fill(part('membership', HTMLElement), membershipBox(catalog, load, done))
  const shown = SECTIONS.map(([kind, title]) => section(title, cardsOf(kind, catalog)))
  const nothing = 'Nothing is for sale yet. Everything in the game works on a free account.'
  if (catalog.items.length > 0) fill(sections, ...shown)
  else fill(sections, make('p', { class: 'muted' }, nothing))
}

function cardsOf(kind: ShopKind, { items, accountsOn, signedIn, free }: ShopCatalog): Child[] {
  const buying: Buying = {
    accountsOn,
    signedIn,
    signIn: leadingBack(`${home}sign-in`),
    profile: `${leadingBack(home)}&profile`,
    reload: load,
  }
  const ofKind = items.filter((item) => item.kind === kind)
  if (kind !== 'tier') return ofKind.map((item) => itemCard(item, buying))
  const tiers = new Set(ofKind.map(({ tier }) => tier))
  return [
    ...(accountsOn ? [freeCard(free, signedIn, home)] : []),
    ...[...tiers].map((tier) =>
      planCard(
        ofKind.filter((item) => item.tier === tier),
        buying,
      ),
    ),
  ]
}

function section(title: string, cards: Child[]): Child {
  if (cards.length === 0) return null
  const look = title === 'Memberships' ? 'plans' : 'goods'
  return make(
    'section',
    { class: 'section' },
    make('h2', {}, title),
    make('div', { class: look }, ...cards),
  )
}

load()
onceBack(lookAgain)
setInterval(() => isWaiting && lookAgain(), EVERY)
// In another tab they may have bought another membership, and would end that one from here.
addEventListener('focus', lookAgain)
// Back from the checkout by the browser's own button, the page stands as it was left, and something may be theirs now.
addEventListener('pageshow', ({ persisted }) => {
  if (!persisted) return
  load()
  onceBack(lookAgain)
})
