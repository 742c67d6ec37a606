import { expect, test } from 'vitest'
import type { CombatantView, EffectView } from '../../protocol/index.ts'
import { fitting } from './by-code.ts'

const effect: EffectView = {
  id: 'e',
  kind: 'effect',
  ref: null,
  name: 'Blessed',
  note: 'It glows. '.repeat(6),
  rounds: null,
  source: 'Ann',
}

test.each([
  [0, [{ ...effect, note: '' }]],
  [20, []],
])(
  'of too many effects a friend by code misses the notes, and only then the effects',
  (more, left) => {
    const effects = Array.from({ length: 1 + more }, () => effect)
    const who = { id: 'ann', name: 'Ann', effects } as CombatantView
    const fight = { round: 1, turn: 0, combatants: Array.from({ length: 250 }, () => who) }
    expect(fitting(fight, 40_000)).toEqual({
      ...fight,
      combatants: fight.combatants.map(() => ({ ...who, effects: left })),
    })
    expect(fitting(fight, 1e9)).toBe(fight)
  },
)
