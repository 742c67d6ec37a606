// The tags that a row stores. As long as a player changed none, it stores none and wears those of its entry.
import type { SheetTag, StoredRow, StoredTag } from '../../../../engine/types.ts'
import { entryOf } from '../labels.ts'
import type { PackEntry, PackFile } from '../pack-file.ts'

const CHANGEABLE = [
  'name',
  'description',
  'note',
  'dice',
  'damageType',
  'diceWhen',
  'attack',
  'damage',
  'bonusTarget',
  'bonusAmount',
] as const satisfies readonly (keyof StoredTag)[]

/** The list that the first change starts from is what the row shows. */
export function storedTags(
  pack: PackFile,
  catalog: string,
  stored: StoredRow | undefined,
  shown: readonly SheetTag[],
): readonly StoredTag[] {
  return stored?.tags ?? shown.map((tag) => toStored(tag, entryOf(pack, catalog, tag.ref)))
}

function toStored({ ref, group, set, on, diceOn, ...own }: SheetTag, entry: PackEntry | undefined) {
  const tag: StoredTag = own
  for (const key of CHANGEABLE) if (!tag[key] || tag[key] === entry?.[key]) delete tag[key]
  if (ref !== null) tag.ref = ref
  if (!on) tag.on = false
  if (diceOn) tag.diceOn = true
  return tag
}

/** The tag as its player just left it; the sheet hears of that a moment later. */
export function newestTag(shown: SheetTag, stored: StoredTag | undefined): SheetTag {
  return stored ? { ...shown, on: true, diceOn: false, ...stored } : shown
}

/** A tag counts unless its player switched it off. */
export function switchTag({ on, ...tag }: StoredTag, counts: boolean): StoredTag {
  return counts ? tag : { ...tag, on: false }
}

/** Dice with a condition count only while the player says so. */
export function switchDice({ diceOn, ...tag }: StoredTag, count: boolean): StoredTag {
  return count ? { ...tag, diceOn: true } : tag
}
