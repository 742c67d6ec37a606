/** How many of each coin, by the character field that holds it. */
export type Purse = Record<string, number>

export interface PotItem {
  id: string
  /** Key of a catalog entry, or null for a thing somebody named. */
  ref: string | null
  name: string
  quantity: number
  note: string
}

export interface StockLine {
  id: string
  ref: string
  /** The character list that a bought thing goes into. */
  list: string
  /** In the smallest coin; null for the catalog's own price. */
  price: number | null
  /** Null for as many as anyone wants. */
  left: number | null
}

export interface Shop {
  open: boolean
  name: string
  stock: StockLine[]
}

/** What the party holds together, as one seat may see it. */
export interface PotView {
  purse: Purse
  coins: { field: string; name: string; short: string }[]
  loot: PotItem[]
  shop: Shop
}
