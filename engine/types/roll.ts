import type { Character } from './character.ts'

export interface BuiltRoll {
  notation: string
  dice: string[]
  modifier: number
  template: string
  mode: string | null
}

export interface Consume {
  list: string
  /** -1 when no row holds what the roll uses up. */
  row: number
  column: string
  amount: number
  have: number
}

export interface DamagePart {
  type: string
  /** How many dice terms at the end of the roll are of this type. */
  terms: number
}

export interface RollSave {
  ability: string
  dc: number
  half: boolean
}

export interface BuiltListRoll extends BuiltRoll {
  consume: Consume | null
  riders: string[]
  kind: { attack: boolean; damage: boolean; heal: boolean }
  save: RollSave | null
  damageType: string | null
  damageParts: DamagePart[]
}

export interface RollRefusal {
  error: string
  /** The row simply has no such roll, so no button is offered for it. */
  unavailable?: true
}

export interface RestChange {
  key: string
  name: string
  from: number
  to: number
  max: number
}

export interface RestResult {
  character: Character
  changes: RestChange[]
}
