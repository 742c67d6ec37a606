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
    obvious?: boolean
  } = {},
): Entry {
  return { key: keyOf(name), name, description, resistances: [], ...more }
}

const aimedAt = { on: 'against' } as const
const ANYTHING = ['attack', 'check', 'save', 'init']

const COVER_BY_HAND =
  'Switch it on among your active magic, and your own sheet counts it; for anybody else count it by hand.'

/** What a class or a species always has. Nothing else on the sheet tells the dice of it. */
function traits(): Entry[] {
  return [
    effect('Danger Sense', 'Barbarian: Advantage on Dexterity saves, unless Incapacitated.', {
      affects: [better(['dexSave'])],
    }),
    effect('Feral Instinct', 'Barbarian: Advantage on Initiative.', {
      affects: [better(['init'])],
    }),
    effect(
      'Remarkable Athlete',
      'Champion: Advantage on Initiative. For Athletics put Advantage on yourself.',
      { affects: [better(['init'])] },
    ),
    effect('Survivor', 'Champion: Advantage on Death saves.', { affects: [better(['deathSave'])] }),
    effect('Gnomish Cunning', 'Gnome: Advantage on Intelligence, Wisdom and Charisma saves.', {
      affects: [better(['intSave', 'wisSave', 'chaSave'])],
    }),
  ]
}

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
    {
      ...effect(
        'Concentration',
        'Ends with another Concentration spell, or a failed Constitution save after damage. Name the spell in the note.',
      ),
      // The log says what somebody is.
      name: 'Concentrating',
    },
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
      'Resists bludgeoning, piercing and slashing; Advantage on Strength saves. For a Strength check put Advantage on yourself.',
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
    effect('Half cover', `+2 to Armor Class and Dexterity saves. ${COVER_BY_HAND}`, {
      obvious: true,
    }),
    effect('Three-quarters cover', `+5 to Armor Class and Dexterity saves. ${COVER_BY_HAND}`, {
      obvious: true,
    }),
    effect(
      'Blessed',
      'Adds 1d4 to attacks and saves: roll it by hand. For your own attacks switch on Bless among your active magic.',
    ),
    effect('Baned', 'Takes 1d4 off attacks and saves: roll it by hand.'),
    effect(
      'Hexed',
      'Disadvantage on checks with one ability. Hits from the caster deal 1d6 more: Hex above their weapons adds it.',
      {
        affects: [worse(['check'], { note: 'with the hexed ability' })],
      },
    ),
    effect(
      "Hunter's quarry",
      "Hits from the ranger deal 1d6 more: Hunter's Mark above their weapons adds it.",
    ),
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
      'Aberrations, Celestials, Elementals, Fey, Fiends and Undead attack it with Disadvantage: choose it by hand for their attacks.',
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
    effect(
      'Enlarged',
      'One size larger, Advantage on Strength saves. Its weapons deal 1d4 more: roll it by hand. For a Strength check put Advantage on it.',
      {
        affects: [better(['strSave'])],
        size: 2,
        obvious: true,
      },
    ),
    effect(
      'Large Form',
      'A goliath of Large size, Speed +10 ft. For a Strength check put Advantage on yourself.',
      {
        size: 2,
        obvious: true,
      },
    ),
    effect(
      'Reduced',
      'One size smaller, Disadvantage on Strength saves. Its weapons deal 1d4 less, but at least 1: roll it by hand. For a Strength check put Disadvantage on it.',
      {
        affects: [worse(['strSave'])],
        obvious: true,
      },
    ),
    // Its note alone says what it resists, so it has no list of its own.
    {
      key: 'resistance',
      name: 'Resistance',
      description: 'Half damage of the types in the note, such as Fire.',
      note: 'Fire',
    },
    effect('Stoneskin', 'Half damage from bludgeoning, piercing and slashing.', {
      resistances: PHYSICAL,
    }),
    effect('Darkvision', 'Sees 150 ft in the dark.', { vision: { darkvision: 150 } }),
    effect('See Invisibility', 'Sees what is invisible.', { vision: { seeInvisible: true } }),
    effect('True Seeing', 'Truesight to 120 ft.', { vision: { truesight: 120 } }),
    ...traits(),
  ]
}
