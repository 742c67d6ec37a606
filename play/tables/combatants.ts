import { plainText } from '../../ground/input/read.ts'
import { MAX_TOKEN_NAME, type SeatId, type Token } from '../../protocol/index.ts'
import type { Combatant, Room } from './room.ts'

/** A name as tokens carry it. */
export function tokenLabel(name: unknown): string {
  return plainText(name, MAX_TOKEN_NAME) || '?'
}

/**
 * Finds whom a token stands for in the fight: by its seat, else by the combatant it was placed for, else by a
 * name that only one has. The fight is sorted once, for however many tokens are asked about.
 */
export function combatantFinder(room: Room): (token: Token) => Combatant | null {
  const bySeat = new Map<SeatId, Combatant>()
  const byId = new Map<string, Combatant>()
  const byLabel = new Map<string, Combatant | null>()
  for (const combatant of room.encounter?.combatants ?? []) {
    if (combatant.kind === 'pc') bySeat.set(combatant.seatId, combatant)
    byId.set(combatant.id, combatant)
    // A token's label is shorter than a name may be.
    const label = tokenLabel(combatant.name)
    byLabel.set(label, byLabel.has(label) ? null : combatant)
  }
  return ({ seatId, combatantId, label }) =>
    seatId
      ? (bySeat.get(seatId) ?? null)
      : (byId.get(combatantId ?? '') ?? byLabel.get(label) ?? null)
}
