// What somebody has to know, or to do, before they buy something.
import { tierFor, tierRank } from '../../ground/tiers.ts'
import {
  type CheckoutAnswer,
  type IsoTime,
  isGift,
  refuse,
  type ServiceRefusal,
  type Tier,
} from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import type { ShopItem } from '../shop/items.ts'
import { hasItem } from '../shop/ownership.ts'
import { comingBack, endOf, heldNow } from './layers.ts'
import { periodFrom } from './length.ts'

export const NO_ADDRESS: ServiceRefusal = {
  ok: false,
  needsAddress: true,
  error:
    'We need a billing address before you can pay. You can add one in your profile — it stays private, and it is only ever used for billing and tax.',
}

const day = new Intl.DateTimeFormat('en-US', { dateStyle: 'long' })

/** June 3, 2027 */
export const dayInWords = (time: IsoTime) => day.format(new Date(time))

const nameOf = (tier: Tier) => tierFor(tier).name

/**
 * Why there is nothing to buy, or what becomes of the membership that the new one takes the place of. `sure` is whoever
 * has read that.
 */
export function whatComesBefore(
  account: Account,
  item: ShopItem,
  sure: boolean,
): CheckoutAnswer | ServiceRefusal | null {
  const isPlan = item.kind === 'tier'
  if (hasItem(account, item)) {
    return refuse(isPlan ? 'You’re already on that membership.' : 'You already own that.')
  }
  if (!isPlan) return null
  const back = comingBack(account)
  if (back?.tier === item.grants.tier) {
    const paid = back.until ? ` until ${dayInWords(back.until)}` : ''
    return refuse(
      `You have ${nameOf(back.tier)} already${paid}. It comes back as soon as ${nameOf(account.tier)} ends, so you needn’t pay for it again.`,
    )
  }
  const asks = sure ? null : whatGivesWay(account, item)
  return asks ? { ok: false, asks } : null
}

function whatGivesWay(
  account: Account,
  { interval, grants }: ShopItem & { kind: 'tier' },
): string | null {
  if (tierRank(account.tier) <= tierRank('free')) return null
  const [now, wanted] = [nameOf(account.tier), nameOf(grants.tier)]
  const change = `${wanted} begins today and takes the place of ${now}`
  const held = heldNow(account)
  // Staff set it by hand, over what was bought: that alone comes back.
  if (held && held.tier !== account.tier) return `${change}, which was given to you.`
  const end = held && (isGift(held) ? held.until : endOf(held))
  if (!end) return `${change}, which was given to you and comes back when ${wanted} ends.`
  const until = dayInWords(end)
  const outlasts = end > periodFrom(Date.now(), interval)
  const again = `: if ${wanted} ends sooner, you have ${now} again until then.`
  if (isGift(held))
    return `${change}, which was given to you until ${until}${outlasts ? again : '.'}`
  const renewal = held.status === 'active' ? 'won’t renew, and ' : ''
  const rest = outlasts ? again : '. What is left of that isn’t refunded.'
  return `${change}. ${now} ${renewal}is paid until ${until}${rest}`
}
