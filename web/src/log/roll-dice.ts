// What a roll's dice say beside their total.
import type { DiceGroup, DiceTerm } from '../../../protocol/index.ts'

const isDice = (group: DiceGroup): group is DiceTerm => 'sides' in group

/** "peak" when every die that counts shows its highest face, "floor" when every one shows 1. */
export function extreme(groups: readonly DiceGroup[]): 'peak' | 'floor' | undefined {
  const kept = groups
    .filter(isDice)
    .flatMap(({ sides, rolls }) =>
      rolls.filter(({ dropped }) => !dropped).map(({ value }) => ({ value, sides })),
    )
  if (kept.length === 0) return undefined
  if (kept.every(({ value, sides }) => value === sides)) return 'peak'
  return kept.every(({ value }) => value === 1) ? 'floor' : undefined
}

/** The sign before a group; none before a first one that is added. */
export function operator(group: DiceGroup, isFirst: boolean): '+' | '−' | null {
  const negative = isDice(group) ? group.sign < 0 : group.flat < 0
  if (negative) return '−'
  return isFirst ? null : '+'
}
