// What can be had, one card each. The plans of one membership share theirs.

import { type Child, make } from '../../../ground/browser/elements.ts'
import { leadingBack } from '../../../ground/browser/leading-back.ts'
import { dollars } from '../../../ground/browser/money.ts'
import { said } from '../../../ground/browser/say.ts'
import type { ShopCatalog, ShopItemView } from '../../../protocol/shop.ts'
import { type Buying, buyButton } from './buying.ts'

const label = (words: string) => make('span', { class: 'label' }, words)
const benefits = (lines: readonly string[]) =>
  make('ul', { class: 'benefits' }, ...lines.map((line) => make('li', {}, line)))

function price({ priceText, interval }: Pick<ShopItemView, 'priceText' | 'interval'>): Child {
  const often = interval && make('small', {}, ` / ${interval}`)
  return make('p', { class: 'price' }, priceText, often)
}

export function freeCard(free: ShopCatalog['free'], signedIn: boolean, home: string): Child {
  const words = free.yours ? 'Your membership' : 'Included in yours'
  const button = signedIn
    ? make('button', { type: 'button', class: 'button', disabled: true }, words)
    : make('a', { class: 'button', href: leadingBack(home) }, 'Sign up free')
  return make(
    'article',
    { class: 'plan', 'data-yours': free.yours },
    label('Membership'),
    make('h3', {}, free.name),
    make('p', { class: 'price' }, 'Free'),
    benefits(free.benefits),
    make('div', { class: 'buy' }, button),
  )
}

export function planCard(plans: readonly ShopItemView[], buying: Buying): Child {
  const monthly = plans.find(({ interval }) => interval === 'month')
  const shown = monthly ?? plans[0]
  if (!shown) return null
  const line = said()
  const buttons = plans.flatMap((plan) => {
    const { id, owned, priceText, interval } = plan
    const isYearly = interval === 'year'
    const words = `${isYearly ? 'Yearly' : 'Monthly'} — ${priceText}`
    const look = isYearly ? 'quiet' : 'plain'
    const wish = { itemId: id, words: owned ? 'Your membership' : words, look, owned }
    return [buyButton(wish, line, buying), isYearly && !owned && monthly && saving(monthly, plan)]
  })
  return make(
    'article',
    { class: 'plan', 'data-id': shown.tier, 'data-yours': plans.some(({ owned }) => owned) },
    label('Membership'),
    make('h3', {}, shown.name.replace(/ membership$/, '')),
    shown.description && make('p', { class: 'what' }, shown.description),
    price(shown),
    benefits(shown.benefits ?? []),
    make('div', { class: 'buy' }, ...buttons, line),
  )
}

function saving(monthly: ShopItemView, yearly: ShopItemView): Child {
  const saved = 12 * monthly.price - yearly.price
  return saved > 0 && make('small', {}, `Two months free — save ${dollars(saved)} a year`)
}

export function itemCard(item: ShopItemView, buying: Buying): Child {
  const { id, kindName, name, description, gives, owned } = item
  const line = said()
  const words = owned ? 'Owned' : 'Buy'
  return make(
    'article',
    { class: 'card', 'data-id': id },
    label(kindName),
    make('h3', {}, name),
    description && make('p', { class: 'muted' }, description),
    gives && make('p', { class: 'small' }, gives),
    make(
      'div',
      { class: 'deal' },
      price(item),
      buyButton({ itemId: id, words, owned }, line, buying),
    ),
    line,
  )
}
