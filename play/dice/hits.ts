import type { Pack } from '../../engine/types.ts'
import { number } from '../../ground/input/read.ts'
import type { RollLine, RollResult } from '../../protocol/index.ts'

/** What a game of dice pools reads from a roll of nothing but its dice: those that show enough, not their sum. */
export function countHits(
  { dice: { poolDie, successOn } }: Pick<Pack, 'dice'>,
  { dice }: RollResult,
): Required<Pick<RollLine, 'hits' | 'text'>> | null {
  const least = number(successOn)
  const pool = dice.flatMap((group) =>
    'rolls' in group && group.sign > 0 && `d${group.sides}` === poolDie ? [group.rolls] : [],
  )
  if (least === null || pool.length === 0 || pool.length < dice.length) return null
  const hits = pool.flat().filter(({ dropped, value }) => !dropped && value >= least).length
  return { hits, text: `${hits} ${hits === 1 ? 'hit' : 'hits'} (${least} or more)` }
}
