import { own } from '../records.ts'
import { DICE_EXPRESSION, TAG_LENGTHS, TAG_RANGES } from '../terms.ts'
import type { Pack, PackList, StoredTag } from '../types.ts'
import { clamp, roundHalfUp } from './numbers.ts'
import { replacedTags } from './old-columns.ts'
import { catalogEntry } from './pack-index.ts'
import type { Unread } from './stored.ts'
import { readTag, startingTags } from './tags.ts'
import { alone, cutText } from './text.ts'

/** The longest dice a row or tag may hold. The dice roller takes no more either. */
const MAX_DICE_TEXT = 100

const TEXTS = ['name', 'description', 'note', 'damageType', 'diceWhen', 'bonusTarget'] as const
const NUMBERS = ['attack', 'damage', 'bonusAmount'] as const

/** The row's own tags, or none when it goes by those of its catalog entry. */
export function cleanRowTags(
  pack: Pack,
  list: PackList,
  row: Unread,
  ref: string | undefined,
): StoredTag[] | undefined {
  const { tags } = list
  if (!tags) return undefined
  const listed = own(row, 'tags')
  const stored: unknown[] | undefined = Array.isArray(listed) ? listed : undefined
  const replaced = replacedTags(tags, row)
  const kept =
    replaced.length > 0 ? [...(stored ?? startingTags(pack, list, ref)), ...replaced] : stored
  return kept
    ?.slice(0, tags.max)
    .map((tag) => cleanTag(pack, tags.catalog, readTag(tag)))
    .filter((tag) => tag.ref !== undefined || (tag.name ?? '') !== '')
}

function cleanTag(pack: Pack, catalog: string, tag: Unread): StoredTag {
  const clean: StoredTag = {}
  const base = catalogEntry(pack, catalog, own(tag, 'ref'))
  if (base) clean.ref = base.key
  for (const key of TEXTS) {
    const text = own(tag, key)
    if (typeof text === 'string') clean[key] = cutText(text, TAG_LENGTHS[key])
  }
  const dice = own(tag, 'dice')
  if (isDiceText(dice)) clean.dice = alone(dice.trim())
  for (const key of NUMBERS) {
    const number = own(tag, key)
    if (typeof number === 'number' && Number.isFinite(number)) {
      clean[key] = clamp(roundHalfUp(number), -TAG_RANGES[key], TAG_RANGES[key])
    }
  }
  if (own(tag, 'on') === false) clean.on = false
  if (own(tag, 'diceOn') === true) clean.diceOn = true
  return clean
}

/** Empty, or dice that could be rolled. */
export function isDiceText(value: unknown): value is string {
  if (typeof value !== 'string') return false
  const text = value.trim()
  return text.length <= MAX_DICE_TEXT && (text === '' || DICE_EXPRESSION.test(text))
}
