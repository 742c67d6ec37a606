import { record } from '../../../ground/input/read.ts'
import {
  fitting,
  isFlag,
  isNumber,
  isText,
  listOf,
  oneOf,
  orNull,
  shape,
} from '../../../ground/input/shape.ts'
import { readCreature } from '../../encounter/creature.ts'
import type {
  CharacterCombatant,
  Combatant,
  CombatEffect,
  Encounter,
  MonsterCombatant,
} from '../../tables/room.ts'

const isEffect = shape<CombatEffect>(
  {
    id: isText,
    kind: oneOf('condition', 'effect'),
    name: isText,
    sourceSeatId: isText,
    sourceName: isText,
  },
  { ref: isText, note: isText, rounds: isNumber },
)

const combatant = { id: isText, name: isText, initiative: orNull(isNumber) }
const combatantMayHave = {
  initiativeBonus: isNumber,
  effects: listOf(isEffect),
  reactionUsed: isFlag,
}

const isCharacter = shape<CharacterCombatant>(
  { ...combatant, kind: oneOf('pc'), seatId: isText },
  combatantMayHave,
)

const isMonster = shape<Omit<MonsterCombatant, 'creature'>>(
  { ...combatant, kind: oneOf('monster'), creatureKey: isText, hp: isNumber, maxHp: isNumber },
  combatantMayHave,
)

export function encounterFrom(saved: unknown): Encounter | null {
  const { combatants: given, round, turn } = record(saved)
  if (!Array.isArray(given)) return null
  const combatants = given.flatMap(combatantFrom)
  const complete = combatants.length === given.length
  return {
    round: fitting(round, isNumber) ?? 0,
    // A place in the list means somebody else once one of them is missing.
    turn: (complete ? fitting(turn, isNumber) : null) ?? -1,
    combatants,
  }
}

function combatantFrom(saved: unknown): Combatant[] {
  if (isCharacter(saved)) return [saved]
  const written = record(record(saved).creature)
  const creature = readCreature(written)
  if (!isMonster(saved) || !creature) return []
  const source = written.source === 'custom' ? 'custom' : 'bestiary'
  return [{ ...saved, creature: { ...creature, source } }]
}
