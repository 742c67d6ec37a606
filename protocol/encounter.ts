import type { SeatId } from './basics.ts'

export const DAMAGE_TYPES = [
  'Acid',
  'Bludgeoning',
  'Cold',
  'Fire',
  'Force',
  'Lightning',
  'Necrotic',
  'Piercing',
  'Poison',
  'Psychic',
  'Radiant',
  'Slashing',
  'Thunder',
]

/** Of a creature of the table's own, and of what it does. */
export const MAX_CREATURE_NAME = 60
/** The least and the most that such a creature may have. */
export const CREATURE_RANGES = {
  ac: [0, 40],
  hp: [1, 2000],
  /** On its initiative, its saves and its attacks. */
  bonus: [-10, 30],
} as const
/** How many of a kind join a fight in one go. */
export const MOST_CREATURES_AT_ONCE = 20

/** What a creature of the table's own may roll for damage. */
export const DAMAGE_DICE = /^\d{1,2}d\d{1,3}(?:[+-]\d{1,3})?$/

export interface CreatureAction {
  name: string
  text: string
  attack?: { kind: string; bonus: number } | null
  damage?: { dice: string; type: string }[] | null
  save?: { ability: string; dc: number; half: boolean } | null
}

export interface EffectView {
  id: string
  kind: 'condition' | 'effect'
  ref: string | null
  name: string
  note: string
  rounds: number | null
  source: string
}

export interface CombatantView {
  id: string
  kind: 'monster' | 'pc'
  name: string
  seatId: SeatId | null
  initiative: number | null
  isTurn: boolean
  /** The health word; "Unknown" when nobody can tell. */
  status: string
  /** Of that word, as the game system has it. */
  statusColor: string
  /** Has no hit points left. Not every game system says so with the same word. */
  down: boolean
  effects: EffectView[]
  reactionUsed: boolean
  /** A player's character only. */
  resistances?: string[]
  /** From here on: GMs only. */
  hp?: number
  maxHp?: number
  ac?: number
  creature?: {
    type: string
    cr: string
    speed: string
    actions: (CreatureAction & { index: number })[]
    traits: { name: string; text: string }[]
    resistances: string[]
    immunities: string[]
  } | null
}

export interface EncounterView {
  round: number
  /** Whose turn it is, as a place in `combatants`; -1 for nobody's. */
  turn: number
  combatants: CombatantView[]
}

export interface CreatureSummary {
  key: string
  name: string
  type: string
  cr: string
  ac: number
  hp: number
  source: 'bestiary' | 'custom'
}
