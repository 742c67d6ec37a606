import { NEW_CHARACTER_NAME } from '../../engine/terms.ts'
import { clamp, isRecord, list, number, record, text } from '../../ground/input/read.ts'
import { type AnswerOf, type RollResult, refuse } from '../../protocol/index.ts'
import { rollFormula } from '../dice/roll.ts'
import { MAX_ROLL_LABEL, speaker } from '../tables/announce.ts'
import type { Deed, SheetCore } from './deed.ts'

const SETS = 6
const MOST_SETS = 12

/** The character builder's ability scores: every set, and every second try, is seen by the whole table. */
export function rollAbilityScores(
  core: SheetCore,
  { room, by }: Pick<Deed, 'room' | 'by'>,
): AnswerOf<'builder:roll'> {
  const pack = core.packFor(room.systemId)
  const step = list(pack?.builder?.steps)
    .filter(isRecord)
    .find(({ type }) => type === 'abilities')
  const roll = record(step?.roll)
  if (!pack || typeof roll.formula !== 'string') {
    return refuse('This game system has no rolled ability scores.')
  }
  const count = Math.ceil(clamp(number(roll.count) || SETS, 1, MOST_SETS))
  const results: Pick<RollResult, 'total' | 'dice'>[] = []
  for (let i = 0; i < count; i++) {
    const rolled = rollFormula(roll.formula)
    if ('error' in rolled) {
      return refuse(`The pack's ability roll doesn't work: ${rolled.error}`)
    }
    results.push({ total: rolled.total, dice: rolled.dice })
  }
  const name = by.characters[pack.id]?.name
  core.broadcast(room, {
    type: 'roll-set',
    ...speaker(by),
    character: name && name !== NEW_CHARACTER_NAME ? name : null,
    label: text(roll.label, MAX_ROLL_LABEL) || 'Ability scores',
    formula: count > 1 ? `${roll.formula} ×${count}` : roll.formula,
    results,
  })
  return { results }
}
