// The order of a fight's steps. What the numbers mean is the game system's to say.
import { randomBytes } from 'node:crypto'
import { own } from '../../engine/records.ts'
import { DICE_IN_TEXT } from '../../engine/terms.ts'
import type { RollSave } from '../../engine/types.ts'
import type { Outcome, RollResult } from '../../protocol/index.ts'
import { rollFormula } from '../dice/roll.ts'
import { numberOf } from './formula.ts'
import type { CombatRules } from './types.ts'

/** The first die that counts: "2d20kh1" has its kept one, "1d20+1d4" its d20. Null without dice. */
export function naturalRoll(result: RollResult | { error: string }): number | null {
  if ('error' in result) return null
  for (const group of result.dice) {
    if ('rolls' in group && group.rolls.length > 0) {
      return group.rolls.find((die) => !die.dropped)?.value ?? null
    }
  }
  return null
}

export function judgeAttack(
  rules: CombatRules,
  result: RollResult,
  targetAC: number,
): { outcome: Outcome; natural: number | null } {
  const natural = naturalRoll(result)
  const scope = { total: result.total, natural: natural ?? 0, targetAC }
  if (numberOf(rules.attackHits, scope) === 0) return { outcome: 'miss', natural }
  return { outcome: numberOf(rules.attackCrits, scope) === 0 ? 'hit' : 'crit', natural }
}

/** A die and what is added to it. A roll mode swaps dice: "1d20" for "2d20kh1". */
export function withBonus(die: string, bonus: number, swap: Record<string, string> = {}): string {
  const dice = die.replace(DICE_IN_TEXT, (term) => own(swap, term.toLowerCase()) ?? term)
  // A sheet's formula may leave a fraction, which no dice notation can hold.
  const whole = Math.floor(bonus) || 0
  return `${dice}${whole < 0 ? '-' : '+'}${Math.abs(whole)}`
}

export function rollSave(
  rules: CombatRules,
  bonus: number,
  dc: number,
  swap: Record<string, string> = {},
): { total: number; success: boolean } {
  const result = rollFormula(withBonus(rules.saveDie, bonus, swap))
  const total = 'error' in result ? 0 : result.total
  const scope = { total, dc, natural: naturalRoll(result) ?? 0 }
  return { total, success: numberOf(rules.saveSucceeds, scope) !== 0 }
}

/** What the table reads of a save when nobody was aimed at, who could have made it. */
export const openSave = ({ ability, dc }: Pick<RollSave, 'ability' | 'dc'>) =>
  `Whoever it reaches makes a ${ability} save against DC ${dc}.`

export interface Blow {
  saved: boolean
  /** Whether a save halves the damage, rather than avoiding it. */
  half: boolean
  type: string | null
  resistances?: readonly string[]
  immunities?: readonly string[]
  vulnerabilities?: readonly string[]
}

/** What lands of a damage roll, and why it is less or more than was rolled. */
export function damageTaken(
  rules: CombatRules,
  amount: number,
  { saved, half, type, resistances = [], immunities = [], vulnerabilities = [] }: Blow,
): { damage: number; notes: string[] } {
  const kind = (type ?? '').toLowerCase()
  const among = (types: readonly string[]) =>
    kind !== '' && types.some((one) => one.toLowerCase() === kind)
  const notes: string[] = []
  let damage = amount
  if (saved) {
    damage = numberOf(rules.damageOnSave, { damage, half: half ? 1 : 0 })
    notes.push(half ? 'halved by the save' : 'avoided by the save')
  }
  if (among(immunities)) return { damage: 0, notes: [...notes, `immune to ${kind}`] }
  if (among(resistances)) {
    damage = numberOf(rules.resisted, { damage })
    notes.push(`resists ${kind}`)
  }
  if (among(vulnerabilities)) {
    damage = numberOf(rules.vulnerable, { damage })
    notes.push(`vulnerable to ${kind}`)
  }
  return { damage: Math.max(0, Math.floor(damage)), notes }
}

/** Every dice count times a number; keep rules and flat numbers stay. A part of a die isn't rolled. */
export function multiplyDice(notation: string, times: number): string {
  if (times === 1) return notation
  return notation.replace(
    /(?<!\d)(\d*)d(\d+)/gi,
    (_term, count: string, sides: string) => `${Math.floor(Number(count || 1) * times)}d${sides}`,
  )
}

/** For combatants, effects and whatever else a fight has to tell apart. */
export function newId(): string {
  return randomBytes(6).toString('hex')
}
