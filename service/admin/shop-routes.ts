// The shop as its operator works on it: what is sold and for how much, the pick of the month, who may host which game
// system, and what was ordered.
import { text } from '../../ground/input/read.ts'
import type { DeskOrder, DeskShop } from '../../protocol/index.ts'
import { CONTENT_KINDS, KINDS, PAID_TIERS } from '../shop/items.ts'
import type { Order } from '../shop/orders.ts'
import { ACCESS } from '../shop/ownership.ts'
import type { Desk } from './desk.ts'

export function mountShopDesk(desk: Desk): void {
  const { routes, needs, audit, shop, core } = desk
  const manager = needs('shop.manage')

  routes.get('/admin/api/shop', manager, () => shopView(desk))

  routes.post('/admin/api/shop/item', manager, (payload, { account: { username } }) => {
    const saved = shop.put(payload)
    if ('error' in saved) return saved
    const { name, published } = saved.item
    const deed = payload.id ? 'shop-edit' : 'shop-add'
    audit.write(username, deed, name, published ? 'on sale' : 'draft')
    return saved
  })

  routes.post('/admin/api/shop/item/remove', manager, (payload, { account: { username } }) => {
    const id = text(payload.id)
    const removed = shop.remove(id)
    if ('error' in removed) return removed
    audit.write(username, 'shop-remove', shop.get(id)?.name)
    return removed
  })

  routes.post('/admin/api/shop/system', manager, (payload, { account: { username } }) => {
    const id = text(payload.id)
    if (!core.packs().some((pack) => pack.id === id)) {
      return { status: 404, error: 'No such game system on this server.' }
    }
    const access = text(payload.access)
    const set = shop.setSystemAccess(id, access)
    if ('error' in set) return set
    audit.write(username, 'system-access', id, access)
    return set
  })

  routes.post('/admin/api/shop/pick', manager, (payload, { account: { username } }) => {
    const month = text(payload.month)
    const itemId = text(payload.itemId) || null
    const set = shop.setPick(month, itemId, username)
    if ('error' in set) return set
    audit.write(username, 'pick', month, itemId ?? 'cleared')
    return set
  })
}

/** Orders carry names, never addresses. */
function shopView({ shop, core, accounts, payments }: Desk): DeskShop {
  const described = ({ accountId, checkout: _, ...order }: Order): DeskOrder => {
    return { ...order, username: accounts.peek(accountId)?.username ?? '(gone)' }
  }
  return {
    items: shop.all(),
    systems: core.packs().map(({ id, name, source = 'built-in' }) => {
      return { id, name, source, access: shop.systemAccess(id) }
    }),
    access: ACCESS,
    kinds: {
      system: { name: KINDS.system },
      content: { name: KINDS.content },
      tier: { name: KINDS.tier },
    },
    contentKinds: CONTENT_KINDS,
    tiers: PAID_TIERS,
    provider: payments.provider(),
    picks: shop.picks().map((pick) => {
      return { ...pick, name: shop.get(pick.itemId)?.name ?? '(removed)' }
    }),
    orders: shop.recentOrders().map(described),
    odd: shop.oddOrders().map(described),
  }
}
