import { choice } from '../../../ground/browser/choice.ts'
import { fill, make } from '../../../ground/browser/elements.ts'
import { field } from '../../../ground/browser/field.ts'
import type { DeskPosts, DeskShop } from '../../../protocol/admin.ts'
import type { ShopItem, ShopKind } from '../../../protocol/shop.ts'
import { givable, givenBy, grantsOf } from './gives.ts'

type Typed = Omit<DeskPosts['/admin/api/shop/item']['sent'], 'id'>

const INTERVALS = { month: 'per month', year: 'per year' } as const

/** What an item is made of. Its kind is chosen once and for all. */
export function itemFields(item: ShopItem | null, shopData: DeskShop) {
  const kind = choice(namesOf(shopData.kinds), { chosen: item?.kind ?? 'tier' })
  kind.select.disabled = item !== null
  const name = make('input', { class: 'input', placeholder: 'Pro membership', value: item?.name })
  const price = make('input', {
    class: 'input',
    inputmode: 'decimal',
    placeholder: '4.99',
    value: dollars(item),
  })
  const interval = choice(INTERVALS, { chosen: item?.interval ?? 'month' })
  const published = make('input', { type: 'checkbox', checked: item?.published })
  const description = make(
    'textarea',
    {
      class: 'input',
      'aria-label': 'Description',
      placeholder: 'What it is, in a sentence or two. Players read this.',
    },
    item?.description,
  )
  const gives = make('div', { class: 'whole' })
  let given = choice<string>({})
  const kindNow = (): ShopKind => kind.chosen() ?? 'tier'

  function followKind(): void {
    const choices = givable(kindNow(), shopData)
    const own = item && givenBy(item)
    // A game system that isn't installed any more is still what the item gives.
    if (own) choices[own] ??= own
    given = choice(choices, { chosen: own })
    fill(gives, field('Gives', given.select))
    interval.select.disabled = kindNow() !== 'tier'
  }
  followKind()
  kind.select.addEventListener('change', followKind)

  return {
    elements: [
      field('Kind', kind.select),
      field('Name', name),
      gives,
      field('Price, US dollars', price),
      field('Paid', interval.select),
      make(
        'label',
        { class: 'tick whole' },
        published,
        make('span', {}, 'On sale (shown to players)'),
      ),
      description,
    ],
    typed: (): Typed => ({
      kind: kindNow(),
      name: name.value,
      price: price.value,
      interval: interval.chosen() ?? 'month',
      grants: grantsOf(kindNow(), given.select.value),
      description: description.value,
      published: published.checked,
    }),
  }
}

const dollars = (item: ShopItem | null) =>
  item === null || item.price === null ? '' : (item.price / 100).toFixed(2)

function namesOf({ tier, system, content }: DeskShop['kinds']): Record<ShopKind, string> {
  return { tier: tier.name, system: system.name, content: content.name }
}
