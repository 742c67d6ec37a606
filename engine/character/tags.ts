// A row's tags as the sheet shows them: what the player stored, over the tag catalog's own entry.

import { isRecord, own } from '../records.ts'
import { DICE_EXPRESSION } from '../terms.ts'
import type { Pack, PackList, SheetTag } from '../types.ts'
import { numberOr } from './numbers.ts'
import { catalogEntry } from './pack-index.ts'
import { recordOrNone, type Unread } from './stored.ts'
import { textOf } from './text.ts'

/** A row without a tag list of its own has the ones its catalog entry starts with. */
export function rowTags(pack: Pack, list: PackList, row: Unread): SheetTag[] {
  if (!list.tags) return []
  const tags: SheetTag[] = []
  for (const stored of tagSource(pack, list, row).slice(0, list.tags.max)) {
    const tag = resolveTag(pack, list.tags.catalog, readTag(stored))
    if (tag) tags.push(tag)
  }
  return tags
}

function tagSource(pack: Pack, list: PackList, row: Unread): readonly unknown[] {
  const tags = own(row, 'tags')
  return Array.isArray(tags) ? tags : startingTags(pack, list, own(row, 'ref'))
}

export function startingTags(pack: Pack, list: PackList, ref: unknown): readonly unknown[] {
  const entry = catalogEntry(pack, list.catalog, ref)
  const tags = entry && own(entry, 'tags')
  return Array.isArray(tags) ? tags : []
}

/** A tag may be stored as no more than its key. */
export function readTag(stored: unknown): Unread {
  return typeof stored === 'string' ? { ref: stored } : recordOrNone(stored)
}

function resolveTag(pack: Pack, catalog: string, stored: Unread): SheetTag | null {
  const base = catalogEntry(pack, catalog, own(stored, 'ref'))
  if (!base && typeof own(stored, 'name') !== 'string') return null

  const member = (key: string): unknown => own(stored, key) ?? (base && own(base, key))
  const dice = textOf(member('dice')).trim()
  const set = base && own(base, 'set')
  return {
    ref: base?.key ?? null,
    name: textOf(member('name')) || 'Tag',
    group: textOf(base && own(base, 'group')) || 'Custom',
    description: textOf(member('description')),
    note: textOf(member('note')),
    dice: DICE_EXPRESSION.test(dice) ? dice : '',
    damageType: textOf(member('damageType')),
    diceWhen: textOf(member('diceWhen')),
    attack: numberOr(member('attack'), 0),
    damage: numberOr(member('damage'), 0),
    bonusTarget: textOf(member('bonusTarget')),
    bonusAmount: numberOr(member('bonusAmount'), 0),
    on: own(stored, 'on') !== false,
    diceOn: own(stored, 'diceOn') === true,
    set: isRecord(set) ? set : null,
  }
}
