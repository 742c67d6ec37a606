// What somebody may host with: the game systems that are theirs to use, and the sets of content that they own and may
// lend the table. It is worked out each time it is asked, so that whatever has run out stops counting at once.
import { own } from '../../engine/records.ts'
import type { Pack } from '../../engine/types.ts'
import type { ContentDoor } from '../../play/core.ts'
import type { AccountSummary, Lendable, SharedContent } from '../../protocol/index.ts'
import type { Auth, Entitlement } from '../accounts/account.ts'
import { CONTENT_KINDS, type ContentKind } from './items.ts'
import { type Holder, owns, stillGoing } from './ownership.ts'
import type { Shop } from './store.ts'

export const KINDS: Readonly<Record<ContentKind, { name: string; lendable: boolean }>> = {
  rules: { name: 'Rulebook', lendable: true },
  bestiary: { name: 'Bestiary', lendable: true },
  art: { name: 'Art & tokens', lendable: true },
  // Its owner runs it. Lent, it would show the players the ending.
  module: { name: 'Adventure', lendable: false },
}

const MAX_NAME = 80
const MAX_ASKED = 200

export const lendableKinds = (): ContentKind[] =>
  CONTENT_KINDS.filter((kind) => KINDS[kind].lendable)

/** `extra` is what counts as owned without lying on the account, such as the pick of the month. */
export function ownedBy(account: Holder | null, extra: readonly Entitlement[] = []): Lendable[] {
  const held = account?.owns?.filter((each) => stillGoing(each)) ?? []
  const others = extra.filter(({ id }) => !held.some((each) => each.id === id))
  return [...held, ...others].flatMap(({ id, name, kind }) => {
    const about = own(KINDS, kind)
    const shown = (name || id).slice(0, MAX_NAME)
    return about ? [{ id, name: shown, kind, kindName: about.name, lendable: about.lendable }] : []
  })
}

/** Of the sets asked for, those that may be lent, each once. The others are left out without a word. */
export function shareable(owned: readonly Lendable[], ids: readonly unknown[]): Lendable[] {
  const wanted = new Set(ids.slice(0, MAX_ASKED))
  return [...wanted].flatMap((id) => owned.find((set) => set.lendable && set.id === id) ?? [])
}

/** What a table is told: never how its GM came by it. */
export function shownToTable(shared: readonly SharedContent[]): SharedContent[] {
  return shared.map(({ id, name, kind, kindName }) => ({ id, name, kind, kindName }))
}

/** Whether somebody may start a game with a game system. Its players need to own nothing. */
export function maySee(
  shop: Pick<Shop, 'systemAccess' | 'pickEntitlement'> | null,
  { id, source }: Pick<Pack, 'id' | 'source'>,
  account: Holder | null,
  { accountsOn }: { accountsOn: boolean },
): boolean {
  if (!accountsOn || !shop || source === 'yours') return true
  const access = shop.systemAccess(id)
  if (access !== 'owned' || !account) return access === 'free'
  const pick = shop.pickEntitlement(account)
  return owns(account, 'system', id) || (pick?.kind === 'system' && pick.id === id)
}

export interface Content extends ContentDoor {
  lendableOwnedBy(account: AccountSummary): Lendable[]
}

/** What tables ask of the shop. They know who somebody is; what that account owns is looked up here. */
export function makeContent(shop: Shop, auth: Pick<Auth, 'enabled' | 'accounts'>): Content {
  const whole = (account: AccountSummary | null): Holder | null =>
    account && (auth.accounts?.peek(account.id) ?? account)
  const owned = (account: AccountSummary | null) => {
    const holder = whole(account)
    const pick = shop.pickEntitlement(holder)
    return ownedBy(holder, pick ? [pick] : [])
  }
  return {
    maySee: (pack, account) => maySee(shop, pack, whole(account), { accountsOn: auth.enabled }),
    shareable: (account, ids) => shareable(owned(account), ids),
    shownToTable,
    lendableOwnedBy: (account) => owned(account).filter(({ lendable }) => lendable),
  }
}
