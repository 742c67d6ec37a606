import { button } from '../../../ground/browser/button.ts'
import { type Child, fill, make, part } from '../../../ground/browser/elements.ts'
import { dollars } from '../../../ground/browser/money.ts'
import { post } from '../../../ground/browser/requests.ts'
import type { DeskShop } from '../../../protocol/admin.ts'
import type { ShopItem } from '../../../protocol/shop.ts'
import type { Desk } from './desk.ts'
import { givenBy } from './gives.ts'
import { edit } from './item-form.ts'
import { say } from './tell.ts'

export function drawItems(shopData: DeskShop, desk: Desk): void {
  const rows = shopData.items.map((item) => {
    const { id, kind, name, published } = item
    return make(
      'tr',
      { 'data-id': id },
      make('th', { scope: 'row' }, name),
      make('td', {}, shopData.kinds[kind].name),
      make('td', { class: 'mono' }, givenBy(item)),
      make('td', { class: 'price' }, ...price(item)),
      make('td', { class: 'state', 'data-on': published }, published ? 'on sale' : 'draft'),
      make(
        'td',
        { class: 'end' },
        button('quiet', 'Change', () => edit(item, shopData, desk)),
        button('remove', 'Remove', () => remove(item, desk)),
      ),
    )
  })
  fill(part('items', HTMLElement), ...rows)
}

function price({ price, interval }: ShopItem): Child[] {
  if (price === null) return [make('span', {}, 'no price yet')]
  return [make('b', {}, dollars(price)), interval && make('span', {}, ` / ${interval}`)]
}

async function remove({ id, name }: ShopItem, { refresh }: Desk): Promise<void> {
  if (!confirm(`Take ${name} out of the shop? People who have it keep it.`)) return
  const answer = await post('/admin/api/shop/item/remove', { id })
  if ('error' in answer) say(answer.error, 'bad')
  else say(`${name} is out of the shop.`)
  await refresh()
}
