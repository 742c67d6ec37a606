// What stands on the GM's shelves, and what of the game's books could.
import {
  type Denomination,
  denominationsOf,
  priceOf,
  type StockLine,
} from '../../../protocol/index.ts'
import { plain } from '../sheet/catalog/catalog-index.ts'
import { catalogOf } from '../sheet/labels.ts'
import type { PackEntry, PackFile } from '../sheet/pack-file.ts'

const USUAL_LIST = 'gear'
const SHORTEST_SEARCH = 2
const MOST_FOUND = 12

/** The books that the shop draws on, made ready once for each game system. */
export interface Wares {
  /** Where what is bought goes. */
  list: string
  entries: ReadonlyMap<string, PackEntry>
  /** Their names as they are searched, in the books' order. */
  searched: readonly { entry: PackEntry; name: string }[]
  coins: readonly Denomination[]
}

export function waresOf(pack: PackFile | null): Wares {
  const lists = pack?.lists ?? []
  const list = lists.find(({ key }) => key === USUAL_LIST) ?? lists.find(({ catalog }) => catalog)
  const entries = pack && list ? catalogOf(pack, list.catalog) : []
  return {
    list: list?.key ?? USUAL_LIST,
    entries: new Map(entries.map((entry) => [entry.key, entry])),
    searched: entries.map((entry) => ({ entry, name: plain(nameOf(entry)) })),
    coins: denominationsOf(pack),
  }
}

export const nameOf = ({ name, key }: PackEntry): string => name || key

export function search({ searched }: Wares, typed: string): PackEntry[] {
  const wanted = plain(typed.trim())
  if (wanted.length < SHORTEST_SEARCH) return []
  return searched
    .filter(({ name }) => name.includes(wanted))
    .slice(0, MOST_FOUND)
    .map(({ entry }) => entry)
}

/** As the book writes it; nothing where it has no price. */
export const bookPrice = (entry: PackEntry | undefined): string =>
  typeof entry?.cost === 'string' ? entry.cost : ''

export function priceText({ coins, entries }: Wares, { ref, price }: StockLine): string {
  return price === null ? bookPrice(entries.get(ref)) || 'ask the GM' : inCoins(price, coins)
}

/** What the book asks in the smallest coin, which a price of the GM's own would take the place of. */
export const bookAmount = ({ coins, entries }: Wares, ref: string): number | null =>
  priceOf(entries.get(ref)?.cost, coins)

function inCoins(amount: number, coins: readonly Denomination[]): string {
  const counts: string[] = []
  let rest = amount
  for (const { worth, short } of coins) {
    const count = Math.floor(rest / worth)
    rest -= count * worth
    if (count > 0) counts.push(`${count} ${short}`)
  }
  return counts.join(' ') || String(amount)
}
