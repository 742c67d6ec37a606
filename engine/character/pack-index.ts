// What a pack is searched for again and again, looked up once. Kept beside the pack and not in it,
// since packs are compared and sent as they were compiled.
import { fitsColumn } from '../terms.ts'
import type { CatalogEntry, Pack } from '../types.ts'

const entriesByKey = new WeakMap<readonly CatalogEntry[], ReadonlyMap<unknown, CatalogEntry>>()
const NO_ENTRIES: readonly CatalogEntry[] = []
const attributeKeysOf = new WeakMap<Pack, readonly string[]>()

export function catalogOf(pack: Pack, name: string | null): readonly CatalogEntry[] {
  return name !== null && Object.hasOwn(pack.catalogs, name)
    ? (pack.catalogs[name] ?? NO_ENTRIES)
    : NO_ENTRIES
}

export function catalogEntry(
  pack: Pack,
  name: string | null,
  key: unknown,
): CatalogEntry | undefined {
  const entries = catalogOf(pack, name)
  let byKey = entriesByKey.get(entries)
  if (!byKey) {
    byKey = new Map(entries.map((entry) => [entry.key, entry]))
    entriesByKey.set(entries, byKey)
  }
  return byKey.get(key)
}

export function attributeKeys(pack: Pack): readonly string[] {
  let keys = attributeKeysOf.get(pack)
  if (!keys) {
    keys = pack.attributes.map((attribute) => attribute.key)
    attributeKeysOf.set(pack, keys)
  }
  return keys
}

export function isAttribute(pack: Pack, value: unknown): boolean {
  return fitsColumn({ type: 'attribute', options: null }, value, attributeKeys(pack))
}
