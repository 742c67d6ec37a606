import type { CreatureAction } from '../../protocol/index.ts'

/** A stat block, from a game system's bestiary or from the GM's own hand. */
export interface Creature {
  key: string
  name: string
  type: string
  cr: string
  ac: number
  initiative: number
  hp: number
  hpDice: string
  speed: string
  /** Feet that its longest arm reaches, where its stat block says so. */
  reach?: number
  /** Bonus by ability name, as a spell's save column writes it. */
  saves: Record<string, number>
  resistances: string[]
  immunities: string[]
  vulnerabilities: string[]
  traits: { name: string; text: string }[]
  actions: CreatureAction[]
  bonusActions?: CreatureAction[]
  xp?: number
}
