// What every part of the fight stands on: the room's encounter, and who and what is in it.
import { catalogEntry } from '../../engine/character/pack-index.ts'
import type { CatalogEntry, Pack } from '../../engine/types.ts'
import type { SeatId } from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import type { CharacterCore } from '../sheet/change-character.ts'
import type {
  CharacterCombatant,
  Combatant,
  CombatEffect,
  Encounter,
  Room,
} from '../tables/room.ts'

export type EncounterCore = CharacterCore &
  Pick<Core, 'broadcast' | 'bestiaryFor' | 'gathered' | 'rulesFor'>

export function emptyEncounter(): Encounter {
  return { round: 0, turn: -1, combatants: [] }
}

export function encounterOf(room: Room): Encounter {
  room.encounter ??= emptyEncounter()
  return room.encounter
}

export function combatantById(room: Room, id: unknown): Combatant | null {
  return encounterOf(room).combatants.find((each) => each.id === id) ?? null
}

export function combatantOfSeat(room: Room, seatId: SeatId): CharacterCombatant | null {
  for (const each of room.encounter?.combatants ?? []) {
    if (each.kind === 'pc' && each.seatId === seatId) return each
  }
  return null
}

export function packOf(core: Pick<Core, 'packFor'>, room: Room): Pack | null {
  return core.packFor(room.systemId)
}

/** The catalog entry an effect came from: conditions and other effects have a catalog each. */
export function effectEntry(
  core: Pick<Core, 'packFor' | 'rulesFor'>,
  room: Room,
  { kind, ref }: Pick<CombatEffect, 'kind'> & { ref?: string | undefined },
): CatalogEntry | null {
  const pack = packOf(core, room)
  const rules = core.rulesFor(pack)
  if (!pack || !rules) return null
  return catalogEntry(pack, kind === 'condition' ? rules.conditions : rules.effects, ref) ?? null
}

/** Whether an effect changes what its bearer sees or how large its token may be. */
export function changesSightOrSize(core: EncounterCore, room: Room, effect: CombatEffect): boolean {
  const entry = effectEntry(core, room, effect)
  return entry !== null && (entry.vision !== undefined || entry.size !== undefined)
}
