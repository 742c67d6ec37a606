// Switches on the sheet that change the next roll of certain lists: an extra die, a replaced value.
import { keyed } from '../records.ts'
import type { Rider, Scope } from '../types.ts'
import { evaluateNumber, isTrueFor, numberFrom } from './formula-value.ts'
import { roundDown } from './numbers.ts'

/** The most dice one effect adds. */
const MAX_RIDER_DICE = 40

export function riderAvailable(rider: Rider, scope: Scope): boolean {
  return !rider.available || isTrueFor(rider.available.ast, scope)
}

export interface Ridden {
  /** The row's names, with what the riders replaced. */
  row: Scope
  /** What the riders add to the roll's text. */
  added: string
  /** The names of the riders that touched this roll. */
  names: string[]
}

/** Riders in the pack's order; a later one sees what an earlier one replaced. */
export function applyRiders(
  riders: readonly Rider[],
  rollKey: string,
  character: Scope,
  rowNames: Scope,
): Ridden {
  const row: Scope = Object.assign(keyed<unknown>(), rowNames)
  const names: string[] = []
  let added = ''
  for (const rider of riders) {
    if (rider.appliesIf && !isTrueFor(rider.appliesIf.ast, character, row)) continue
    const effects = rider.effects.filter((effect) => effect.rolls.includes(rollKey))
    if (effects.length > 0) names.push(rider.name)
    for (const { set, addDice, add } of effects) {
      for (const [name, formula] of Object.entries(set)) {
        const result = evaluateNumber(formula.ast, character, row)
        if (result.error === null) row[name] = result.value
      }
      if (addDice) {
        const count = roundDown(numberFrom(addDice.count.ast, 0, character, row))
        if (count > 0) added += `+${Math.min(count, MAX_RIDER_DICE)}d${addDice.sides}`
      }
      if (add) added += `+(${add.formula})`
    }
  }
  return { row, added, names }
}
