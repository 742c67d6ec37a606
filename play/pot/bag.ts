// What a character carries. Each change answers a new character and leaves the old one as it was.
import { catalogEntry } from '../../engine/character/pack-index.ts'
import { own } from '../../engine/records.ts'
import type { CatalogEntry, Character, Pack, PackList, StoredRow } from '../../engine/types.ts'
import { number } from '../../ground/input/read.ts'
import { type PotItem, type Purse, type Refusal, refuse } from '../../protocol/index.ts'
import { withValues } from '../sheet/change-character.ts'

/** Where things go when nobody says otherwise. */
export const USUAL_LIST = 'gear'

/** The list asked for, or else the first that draws on a catalog. */
export function listFor(pack: Pack, key: string): PackList | null {
  return (
    pack.lists.find((list) => list.key === key) ?? pack.lists.find((list) => list.catalog) ?? null
  )
}

/** What the books say of a thing that goes into the list. */
export function entryOf(pack: Pack, list: PackList, ref: string | null): CatalogEntry | null {
  return catalogEntry(pack, list.catalog, ref) ?? null
}

/** The list with room for one more thing. A full one takes nothing, not even one more of the same. */
export function openList(pack: Pack, character: Character, key: string): PackList | Refusal {
  const list = listFor(pack, key)
  if (!list) return refuse('This game system has nowhere to put it.')
  if (rowsOf(character, list).length >= list.maxRows) return refuse('Your inventory is full.')
  return list
}

/** Joins a row of the same catalog entry where the list counts its things. */
export function withThing(
  pack: Pack,
  character: Character,
  list: PackList,
  thing: Omit<PotItem, 'id'>,
): Character {
  const has = (key: string) => list.columns.find((column) => column.key === key)
  const counts = has('quantity')?.type === 'number'
  // A reference that this list's books don't hold would be dropped with the sheet's next save.
  const ref = entryOf(pack, list, thing.ref)?.key
  const rows = rowsOf(character, list)
  const same = counts && ref ? rows.findIndex((row) => row.ref === ref) : -1
  const joined = rows[same]
  if (joined) {
    const quantity = (number(joined.quantity) ?? 1) + thing.quantity
    return withRows(character, list, rows.with(same, { ...joined, quantity }))
  }
  const row: StoredRow = ref ? { ref } : { name: thing.name }
  if (has('quantity') && thing.quantity > 1) row.quantity = thing.quantity
  if (has('description') && thing.note) row.description = thing.note
  return withRows(character, list, [...rows, row])
}

export function withCoins(character: Character, coins: Purse): Character {
  const gained = Object.entries(coins).filter(([, count]) => count > 0)
  const counts = gained.map(([field, count]): [string, number] => [
    field,
    (number(own(character.fields, field)) ?? 0) + count,
  ])
  return { ...character, fields: withValues(character.fields, Object.fromEntries(counts)) }
}

function rowsOf(character: Character, list: PackList): StoredRow[] {
  return own(character.lists, list.key) ?? []
}

function withRows(character: Character, list: PackList, rows: StoredRow[]): Character {
  return { ...character, lists: withValues(character.lists, { [list.key]: rows }) }
}
