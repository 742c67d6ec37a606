// An item is made here, or changed. The service judges what was typed, and says what is wrong with it.
import type { DeskShop, ShopItem } from '../../../protocol/admin.ts'
import type { Cents, ShopKind } from '../../../protocol/shop.ts'
import { button } from '../../site/browser/kit/button.ts'
import { choice } from '../../site/browser/kit/choice.ts'
import { fill, make, part } from '../../site/browser/kit/elements.ts'
import { field } from '../../site/browser/kit/field.ts'
import { post } from '../../site/browser/kit/requests.ts'
import type { Desk } from './desk.ts'
import { givable, givenBy, grantsOf } from './gives.ts'
import { say } from './tell.ts'

const form = part('item', HTMLFormElement)
const INTERVALS = { month: 'per month', year: 'per year' } as const

/** The item that is being changed, as it was when that began. Null while a new one is made. */
let editing: ShopItem | null = null

export function edit(item: ShopItem, shopData: DeskShop, desk: Desk): void {
  editing = item
  drawForm(shopData, desk)
  form.scrollIntoView({ behavior: 'smooth', block: 'center' })
}

/** The form begins anew. */
export function drawForm(shopData: DeskShop, desk: Desk): void {
  const item = editing
  const kind = choice(namesOf(shopData.kinds), { chosen: item?.kind ?? 'tier' })
  kind.select.disabled = item !== null
  const name = make('input', { class: 'input', placeholder: 'Pro membership', value: item?.name })
  const price = make('input', {
    class: 'input',
    inputmode: 'decimal',
    placeholder: '4.99',
    value: dollars(item?.price),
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

  function fillGives(): void {
    const chosen = kind.chosen() ?? 'tier'
    const choices = givable(chosen, shopData)
    const own = item && givenBy(item)
    // A system that isn't installed any more is still what the item gives.
    if (own) choices[own] ??= own
    given = choice(choices, { chosen: own })
    fill(gives, field('Gives', given.select))
    interval.select.disabled = chosen !== 'tier'
  }
  fillGives()
  kind.select.addEventListener('change', fillGives)

  let isSending = false
  form.onsubmit = async (event) => {
    event.preventDefault()
    // Pressed twice, it would be two items.
    if (isSending) return
    isSending = true
    const chosen = kind.chosen() ?? 'tier'
    const answer = await post('/admin/api/shop/item', {
      ...(item && { id: item.id }),
      kind: chosen,
      name: name.value,
      price: price.value,
      interval: interval.chosen() ?? 'month',
      grants: grantsOf(chosen, given.select.value),
      description: description.value,
      published: published.checked,
    })
    isSending = false
    if ('error' in answer) return say(answer.error, 'bad')
    const saved = answer.item
    say(`${saved.name} saved ${saved.published ? 'and on sale' : 'as a draft'}.`)
    editing = null
    await desk.refresh()
  }

  function cancel(): void {
    editing = null
    drawForm(shopData, desk)
  }
  fill(
    form,
    make('h3', { class: 'whole' }, item ? `Change ${item.name}` : 'Add an item'),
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
    make(
      'div',
      { class: 'act whole' },
      make(
        'button',
        { class: 'button', 'data-look': 'main' },
        item ? 'Save changes' : 'Add to the shop',
      ),
      item && button('quiet', 'Cancel', cancel),
    ),
  )
}

const dollars = (price: Cents | null = null) => (price === null ? '' : (price / 100).toFixed(2))

function namesOf(kinds: DeskShop['kinds']): Record<ShopKind, string> {
  const { tier, system, content } = kinds
  return { tier: tier.name, system: system.name, content: content.name }
}
