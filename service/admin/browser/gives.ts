// What an item gives whoever buys it: one thing, of a kind that the item's own kind decides.
import type { DeskPosts, DeskShop } from '../../../protocol/admin.ts'
import type { ShopItem, ShopKind } from '../../../protocol/shop.ts'

type Grants = DeskPosts['/admin/api/shop/item']['sent']['grants']

export function givenBy({ kind, grants }: ShopItem): string {
  if (kind === 'tier') return grants.tier
  return kind === 'system' ? grants.systemId : grants.contentKind
}

/** All that an item of a kind can give, with the words to choose it by. */
export function givable(kind: ShopKind, shopData: DeskShop): Record<string, string> {
  const { tiers, systems, contentKinds } = shopData
  const choices = {
    tier: tiers.map(({ key, name }) => [key, name]),
    system: systems.map(({ id, name }) => [id, name]),
    content: contentKinds.map((each) => [each, each]),
  }
  return Object.fromEntries(choices[kind])
}

export function grantsOf(kind: ShopKind, given: string): Grants {
  if (kind === 'tier') return { tier: given }
  return kind === 'system' ? { systemId: given } : { contentKind: given }
}
