// A fight as a relay carries it: whoever came by code would lose their line over a longer message.
import type { CombatantView, EncounterView } from '../../protocol/index.ts'

/** What is left out, one after the other, until it fits. */
const STEPS: ((who: CombatantView) => CombatantView)[] = [
  (who) => (who.creature && !who.isTurn ? { ...who, creature: null } : who),
  (who) => ({ ...who, effects: who.effects.map((effect) => ({ ...effect, note: '' })) }),
  (who) => ({ ...who, effects: [] }),
]

export function fitting(whole: EncounterView, bytes: number): EncounterView {
  let view = whole
  for (const less of STEPS) {
    if (Buffer.byteLength(JSON.stringify(view)) <= bytes) break
    view = { ...view, combatants: view.combatants.map(less) }
  }
  return view
}
