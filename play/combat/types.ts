import type { FormulaNode } from '../../engine/types.ts'
import type { HealthBand } from '../../protocol/index.ts'

/** A game system's `combat` block, compiled once a load. A new record each time, never edited. */
export interface CombatRules {
  attackHits: FormulaNode
  attackCrits: FormulaNode
  critDiceMultiplier: number
  saveSucceeds: FormulaNode
  reaction: { name: string; per: 'turn' | 'round' } | null
  reach: FormulaNode | null
  health: (HealthBand & { when: FormulaNode })[] | null
  damageOnSave: FormulaNode
  resisted: FormulaNode
  vulnerable: FormulaNode
  bloodied: FormulaNode
  /** Keys of a sheet's values. */
  armorClass: string
  initiative: string
  /** Key of a resource. */
  hitPoints: string
  /** From a save's name, as a spell writes it, to the sheet value that holds its bonus. */
  saves: Record<string, string>
  initiativeDie: string
  saveDie: string
  /** Names of catalogs. */
  conditions: string | null
  effects: string | null
  resistanceSources: {
    fields: { field: string; prop: string }[]
    tags: { list: string; tag: string }[]
  }
}

export type Mode = 'advantage' | 'disadvantage'

/** What is true on the map for the roll being made. */
export interface Facts {
  targetUnseen?: boolean
  attackerUnseen?: boolean
  rangedInMelee?: boolean
  /** Who of the two is seen by the other, invisible or not. It is no situation that a game system could name. */
  seenThrough?: { attacker: boolean; target: boolean }
}

export interface Advantage {
  mode: Mode | null
  because: {
    mode: Mode
    name: string
    from: 'you' | 'the target' | 'the situation'
    note: string | null
    /** Only GMs may know of it. */
    hidden?: boolean
  }[]
  cancelled: boolean
}
