// What else can be on somebody in a fight: spells, stances and help, with what it does to rolls and senses.
import { better, type Clause, worse } from './conditions.ts'
import type { Entry } from './entry.ts'
import { keyOf } from './words.ts'

const PHYSICAL = ['Bludgeoning', 'Piercing', 'Slashing']

function effect(
  name: string,
  description: string,
  more: {
    affects?: Clause[]
    vision?: Record<string, unknown>
    resistances?: string[]
    size?: number
    note?: string
    obvious?: boolean
  } = {},
): Entry {
  return { key: keyOf(name), name, description, ...more }
}

const aimedAt = { on: 'against' } as const
const ANYTHING = ['attack', 'check', 'save', 'init']

export function effects(): Entry[] {
  return [
    effect(
      'Advantage',
      'Advantage on the next rolls, for whatever reason. Take it off afterwards.',
      {
        affects: [better(ANYTHING)],
      },
    ),
    effect('Disadvantage', 'Disadvantage on the next rolls, for whatever reason.', {
      affects: [worse(ANYTHING)],
    }),
    effect(
      'Concentration',
      'Ends with another Concentration spell, or a failed Constitution save after damage.',
      {
        note: 'on which spell',
      },
    ),
    effect('Helped', 'Somebody helps: Advantage on the next attack or check.', {
      affects: [better(['attack', 'check'])],
    }),
    effect(
      'Dodging',
      'Attacks against it have Disadvantage; it has Advantage on Dexterity saves.',
      {
        affects: [worse(['attack'], aimedAt), better(['dexSave'])],
        obvious: true,
      },
    ),
    effect('Hidden', 'Unseen: Advantage on the attack that gives it away.', {
      affects: [better(['attack']), worse(['attack'], aimedAt)],
    }),
    effect(
      'Reckless',
      'Advantage on its melee attacks, and attacks against it have Advantage too.',
      {
        affects: [better(['attack'], { when: 'melee' }), better(['attack'], aimedAt)],
        obvious: true,
      },
    ),
    effect(
      'Raging',
      'Resists bludgeoning, piercing and slashing; Advantage on Strength saves and checks.',
      {
        affects: [better(['strSave'])],
        resistances: PHYSICAL,
        obvious: true,
      },
    ),
    effect('Vexed', 'The one who vexed it has Advantage on their next attack against it.', {
      affects: [better(['attack'], aimedAt)],
    }),
    effect('Sapped', 'Disadvantage on its next attack.', { affects: [worse(['attack'])] }),
    effect('Slowed', 'Speed is lower until the next turn of whoever slowed it.'),
    effect('Half cover', '+2 to Armor Class and Dexterity saves.', { obvious: true }),
    effect('Three-quarters cover', '+5 to Armor Class and Dexterity saves.', { obvious: true }),
    effect('Blessed', 'Adds 1d4 to attacks and saves.'),
    effect('Baned', 'Takes 1d4 off attacks and saves.'),
    effect(
      'Hexed',
      'Disadvantage on checks with one ability; hits from the caster deal 1d6 more.',
      {
        affects: [worse(['check'], { note: 'with the hexed ability' })],
      },
    ),
    effect("Hunter's quarry", 'Hits from the ranger deal 1d6 more.'),
    effect('Faerie Fire', 'Outlined in light: attacks against it have Advantage.', {
      affects: [better(['attack'], aimedAt)],
      obvious: true,
    }),
    effect('Guiding Bolt', 'The next attack against it has Advantage.', {
      affects: [better(['attack'], aimedAt)],
      obvious: true,
    }),
    effect('Blurred', 'Attacks against it have Disadvantage.', {
      affects: [worse(['attack'], aimedAt)],
      obvious: true,
    }),
    effect(
      'Protected from Evil and Good',
      'Aberrations, Celestials, Elementals, Fey, Fiends and Undead attack it with Disadvantage.',
    ),
    effect(
      'Hasted',
      'Advantage on Dexterity saves and one more action. Turn Haste on among your active magic.',
      {
        affects: [better(['dexSave'])],
      },
    ),
    effect('Foresight', 'Advantage on everything; attacks against it have Disadvantage.', {
      affects: [better(ANYTHING), worse(['attack'], aimedAt)],
    }),
    effect('Enlarged', 'One size larger, +1d4 weapon damage, Advantage on Strength saves.', {
      affects: [better(['strSave'])],
      size: 2,
      obvious: true,
    }),
    effect('Large Form', 'A goliath of Large size: Advantage on Strength checks, Speed +10 ft.', {
      size: 2,
      obvious: true,
    }),
    effect('Reduced', 'One size smaller, −1d4 weapon damage, Disadvantage on Strength saves.', {
      affects: [worse(['strSave'])],
      obvious: true,
    }),
    effect('Resistance', 'Half damage of the types in the note, such as Fire.', { note: 'Fire' }),
    effect('Stoneskin', 'Half damage from bludgeoning, piercing and slashing.', {
      resistances: PHYSICAL,
    }),
    effect('Darkvision', 'Sees 150 ft in the dark.', { vision: { darkvision: 150 } }),
    effect('See Invisibility', 'Sees what is invisible.', { vision: { seeInvisible: true } }),
    effect('True Seeing', 'Truesight to 120 ft.', { vision: { truesight: 120 } }),
  ]
}
