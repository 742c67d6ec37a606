// A pool that is full stays full while its character is built: a fighter who turns wizard has all their spells left,
// and one who grows tougher isn't hurt by it.
import { keyed, own } from '../../../engine/records.ts'
import type { Character, SheetResource } from '../../../engine/types.ts'
import type { PackFile } from '../sheet/pack-file.ts'

export type PoolRule = NonNullable<PackFile['resources']>[number]

/**
 * The character without the pools that were full before and still are: what a save leaves out starts as it does for a
 * new character of that build. A pool that was just filled is said, like any other.
 */
export function withoutFullPools(
  character: Character,
  pools: Pick<SheetResource, 'key' | 'value' | 'max'>[],
  rules: PoolRule[],
): Character {
  const full = new Map(
    pools.filter(({ value, max }) => value === max).map(({ key, max }) => [key, max]),
  )
  const startsFull = new Set(
    rules.filter(({ start }) => typeof start !== 'number').map(({ key }) => key),
  )
  const resources = keyed<{ value: number }>()
  for (const key of Object.keys(character.resources)) {
    const pool = own(character.resources, key)
    if (pool && !(startsFull.has(key) && pool.value === full.get(key))) resources[key] = pool
  }
  return { ...character, resources }
}
