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
