import type { CreatureAction } from '../../../protocol/index.ts'
import type { Creature } from '../../encounter/creature.ts'
import {
  either,
  type Guard,
  isFlag,
  isNumber,
  isText,
  listOf,
  mapOf,
  oneOf,
  orNull,
  shape,
} from '../../input/shape.ts'
import type {
  CharacterCombatant,
  Combatant,
  CombatEffect,
  MonsterCombatant,
} from '../../tables/room.ts'

const isAction = shape<CreatureAction>(
  { name: isText, text: isText },
  {
    attack: orNull(shape({ kind: isText, bonus: isNumber })),
    damage: orNull(listOf(shape({ dice: isText, type: isText }))),
    save: orNull(shape({ ability: isText, dc: isNumber, half: isFlag })),
  },
)

const creature = {
  key: isText,
  name: isText,
  type: isText,
  cr: isText,
  ac: isNumber,
  initiative: isNumber,
  hp: isNumber,
  hpDice: isText,
  speed: isText,
  saves: mapOf(isNumber),
  resistances: listOf(isText),
  immunities: listOf(isText),
  vulnerabilities: listOf(isText),
  traits: listOf(shape<Creature['traits'][number]>({ name: isText, text: isText })),
  actions: listOf(isAction),
}
const creatureMayHave = { bonusActions: listOf(isAction), xp: isNumber }

export const isCreature = shape<Creature>(creature, creatureMayHave)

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

const isMonster = shape<MonsterCombatant>(
  {
    ...combatant,
    kind: oneOf('monster'),
    creatureKey: isText,
    hp: isNumber,
    maxHp: isNumber,
    creature: shape<MonsterCombatant['creature']>(
      { ...creature, source: oneOf('bestiary', 'custom') },
      creatureMayHave,
    ),
  },
  combatantMayHave,
)

const isCharacter = shape<CharacterCombatant>(
  { ...combatant, kind: oneOf('pc'), seatId: isText },
  combatantMayHave,
)

export const isCombatant: Guard<Combatant> = either(isMonster, isCharacter)
