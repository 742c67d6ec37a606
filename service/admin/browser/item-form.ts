// An item is made here, or changed. The service judges what was typed, and says what is wrong with it.

import { button } from '../../../ground/browser/button.ts'
import { fill, make, part } from '../../../ground/browser/elements.ts'
import { post } from '../../../ground/browser/requests.ts'
import type { DeskShop } from '../../../protocol/admin.ts'
import type { ShopItem } from '../../../protocol/shop.ts'
import type { Desk } from './desk.ts'
import { itemFields } from './item-fields.ts'
import { say } from './tell.ts'

const form = part('item', HTMLFormElement)

/** The item that is being changed, as it was when that began. Null while a new one is made. */
let editing: ShopItem | null = null

export function edit(item: ShopItem, shopData: DeskShop, desk: Desk): void {
  editing = item
  drawForm(shopData, desk)
  form.scrollIntoView({ behavior: 'smooth', block: 'center' })
}

/** The form begins anew. */
export function drawForm(shopData: DeskShop, desk: Desk): void {
  // Saved, one that was taken out of the shop meanwhile would be back in it.
  if (!shopData.items.some(({ id }) => id === editing?.id)) editing = null
  const item = editing
  const { elements, typed } = itemFields(item, shopData)

  let isSending = false
  form.onsubmit = async (event) => {
    event.preventDefault()
    // Pressed twice, it would be two items.
    if (isSending) return
    isSending = true
    const answer = await post('/admin/api/shop/item', { ...(item && { id: item.id }), ...typed() })
    if ('error' in answer) say(answer.error, 'bad')
    else {
      const { name, published } = answer.item
      say(`${name} saved ${published ? 'and on sale' : 'as a draft'}.`)
      editing = null
      await desk.refresh()
    }
    isSending = false
  }

  function cancel(): void {
    editing = null
    drawForm(shopData, desk)
  }
  const words = item ? 'Save changes' : 'Add to the shop'
  fill(
    form,
    make('h3', { class: 'whole' }, item ? `Change ${item.name}` : 'Add an item'),
    ...elements,
    make(
      'div',
      { class: 'act whole' },
      make('button', { class: 'button', 'data-look': 'main' }, words),
      item && button('quiet', 'Cancel', cancel),
    ),
  )
}
