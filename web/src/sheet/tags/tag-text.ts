import type { SheetTag } from '../../../../engine/types.ts'
import { signed } from '../list/summary.ts'
import type { PackEntry, PackListFile } from '../pack-file.ts'

/** What a tag adds, in words. */
export function tagEffectText(tag: SheetTag, list: PackListFile): string {
  const { dice, damageType, attack, damage, bonusTarget, bonusAmount } = tag
  return [
    dice && `+${dice} ${damageType.toLowerCase()}`.trimEnd(),
    attack && `${signed(attack)} to hit`,
    damage && `${signed(damage)} damage`,
    bonusTarget && bonusAmount && `${signed(bonusAmount)} ${bonusTarget}`,
    ...setTexts(tag, list),
  ]
    .filter(Boolean)
    .join(' · ')
}

function setTexts({ set }: SheetTag, list: PackListFile): string[] {
  return Object.entries(set ?? {}).flatMap(([key, value]) => {
    const column = list.columns.find((each) => each.key === key)
    if (!column) return []
    const name = column.name ?? key
    return value === true ? name : `${value} ${name.toLowerCase()}`
  })
}

/** A tag in the list to choose from, with what it is mostly taken for. */
export function tagChoiceText({ key, name = key, dice, attack }: PackEntry): string {
  if (dice) return `${name} (+${dice})`
  return typeof attack === 'number' && attack !== 0 ? `${name} (${signed(attack)})` : name
}
