import type { SheetResource } from '../../../../engine/types.ts'
import { within } from '../fields/whole-number.ts'
import type { SheetContext } from '../types.ts'

/** How much of a pool is left right now, and what spends it: that shows before the server knows of it. */
export function livePool(
  { key, value, min = 0, max }: SheetResource,
  { character, update }: Pick<SheetContext, 'character' | 'update'>,
) {
  const held = (count: number) => within(count, { min, max })
  return {
    min,
    max,
    current: held(character.resources[key]?.value ?? value),
    set: (count: number) =>
      update(({ resources }) => {
        resources[key] = { value: held(count) }
      }),
  }
}
