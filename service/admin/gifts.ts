// Staff give somebody what the shop sells, or take it back: a gift, a refund, a repair.
import { text } from '../../ground/input/read.ts'
import { refuse, type ServiceRefusal } from '../../protocol/index.ts'
import { parseLength } from '../payments/length.ts'
import { hasItem } from '../shop/ownership.ts'
import { accountBy, type Desk, NOBODY, shown } from './desk.ts'
import { stopWhatIsTaken } from './paid-membership.ts'

const NO_ITEM: ServiceRefusal = { status: 404, error: 'No such item.' }

export function mountGifts(desk: Desk): void {
  const { routes, needs, audit, auth, payments, shop } = desk

  routes.post(
    '/admin/api/account/grant',
    needs('shop.manage'),
    async (payload, { account: { username: by } }) => {
      const account = accountBy(desk, payload.id)
      if (!account) return NOBODY
      const item = shop.get(text(payload.itemId))
      if (!item) return NO_ITEM
      const { id: accountId, username } = account
      const order = { accountId, item, provider: 'admin', note: by } as const

      if (payload.take === true) {
        const taken = item.kind === 'tier' && hasItem(account, item) && item.grants.tier
        const trouble = taken && (await stopWhatIsTaken(auth, account, taken))
        if (trouble) return { status: 502, error: trouble }
        const changed = await payments.revoke(account, item)
        if (!changed) return NOBODY
        shop.recordOrder({ ...order, status: 'taken-by-admin' })
        audit.write(by, 'take', username, item.name)
        return { ...shown(desk, changed), until: null }
      }

      const length = parseLength(text(payload.length))
      if ('error' in length) return refuse(length.error)
      const { until, words } = length
      const changed = await payments.fulfil(account, item, { via: `admin:${by}`, until })
      if (!changed) return NOBODY
      shop.recordOrder({ ...order, status: 'given-by-admin' })
      audit.write(by, 'give', username, `${item.name} ${words}`)
      return { ...shown(desk, changed), until }
    },
  )
}
