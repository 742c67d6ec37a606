// What the facts' lines on some creatures leave out.
import type { CreatureAction } from '../facts.ts'
import { EVASION } from './note.ts'

const ROAR = { ability: 'wis', dc: 20 } as const

/** The saves and dice that an action's line only hints at; one entry for each part it has. */
export const IN_FULL: Record<string, Record<string, Partial<CreatureAction>[]>> = {
  'sphinx-of-valor': {
    Roar: [
      {
        name: 'Roar, the first',
        save: ROAR,
        summary: 'Wis save DC 20, enemies within 500 ft; Frightened. Each further Roar does more',
      },
      {
        name: 'Roar, the second',
        save: ROAR,
        summary: 'Wis save DC 20, enemies within 500 ft; Paralyzed',
      },
      {
        name: 'Roar, the third',
        save: { ability: 'con', dc: 20, onSuccess: 'half damage' },
        damage: [{ dice: '8d10', type: 'thunder' }],
        summary:
          'Con save DC 20, enemies within 500 ft; 8d10 thunder and Prone, half and upright on a success',
      },
    ],
    'Weight of Years': [
      {
        save: { ability: 'con', dc: 16 },
        summary:
          'Con save DC 16; gains 1 Exhaustion level and looks 3d10 years older meanwhile; once per round',
      },
    ],
  },
}

/** Traits that change a save, which the dice don't do by themselves. */
export const BY_HAND: Record<string, string> = {
  'Magic Resistance':
    'Advantage on saves against spells and magic: put Advantage on it before one, and take it off again.',
  Evasion: `${EVASION} Not while Incapacitated.`,
}

/** Speeds among which the GM chooses. */
export const SPEEDS: Record<string, string> = {
  'swarm-of-insects': '20 ft, and climb or fly 20 ft, as the GM chooses',
}
