import type { CombatantView } from '../../../protocol/index.ts'

/** What somebody resists, as words; a monster's only reach the GMs. */
export function resisted({ resistances, creature }: CombatantView): string {
  return (resistances ?? creature?.resistances ?? []).join(', ').toLowerCase()
}
