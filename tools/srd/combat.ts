// What a fight asks the rules: does it hit, what does a save or a resistance do, who sees whom.
import { ABILITIES, ABILITY_NAMES } from './words.ts'

export function combat(): Record<string, unknown> {
  return {
    attackHits: 'natural == 20 || natural != 1 && total >= targetAC',
    attackCrits: 'natural == 20',
    critDiceMultiplier: 2,
    saveSucceeds: 'total >= dc',
    damageOnSave: 'half ? floor(damage / 2) : 0',
    resisted: 'floor(damage / 2)',
    vulnerable: 'damage * 2',
    bloodied: 'hp * 2 <= maxHp',
    reach: 'reach ? reach : max(5, 5 * (size - 1))',
    armorClass: 'ac',
    initiative: 'init',
    hitPoints: 'hp',
    saves: {
      ...Object.fromEntries(ABILITIES.map((key) => [ABILITY_NAMES[key], `${key}Save`])),
      Death: 'deathSave',
    },
    conditions: 'conditions',
    effects: 'effects',
    reaction: { name: 'Reaction', per: 'turn' },
    resistances: {
      fields: ['species', 'lineage', 'resistance', 'otherResistance'].map((field) => ({
        field,
        prop: 'resistances',
      })),
    },
    situations: {
      targetUnseen: { mode: 'disadvantage', name: 'Unseen target', rolls: ['attack'] },
      attackerUnseen: { mode: 'advantage', name: 'Unseen attacker', rolls: ['attack'] },
      rangedInMelee: {
        mode: 'disadvantage',
        name: 'Enemy within 5 feet',
        rolls: ['attack'],
        within: 5,
      },
    },
  }
}
