// The ability scores of a character that is being built: a base by one of four methods, and bonuses placed on it.

import { isRecord } from '../../../engine/records.ts'
import { asList } from './options.ts'
import type { PackFile } from './pack-file.ts'

type Attributes = NonNullable<PackFile['attributes']>
type Scores = Record<string, number>
type Step = Record<string, unknown>

export interface ScoreChoices {
  method: 'standard' | 'pointBuy' | 'rolled' | 'manual'
  /** The value of the standard array that each attribute was given. */
  standard: Scores
  pointBuy: Scores
  /** As typed. */
  manual: Record<string, unknown>
  rolled: { total: number }[] | null
  /** Which of the rolled results each attribute was given. */
  rolledAssign: Scores
  /** Which of the step's patterns was chosen. */
  bonusPattern: number
  /** In the order in which the attributes first received one. */
  bonusPick: Scores
}

/** By the chosen method; null where the player hasn't decided. */
export function baseScores(
  choices: ScoreChoices,
  attributes: Attributes,
): Record<string, number | null> {
  const { method, standard, pointBuy, manual, rolled, rolledAssign } = choices
  const score = (key: string, usual: number | undefined): number | null | undefined => {
    if (method === 'standard') return standard[key]
    if (method === 'pointBuy') return pointBuy[key]
    if (method === 'manual') return Number(manual[key]) || usual
    return rolled?.[rolledAssign[key] ?? -1]?.total
  }
  return Object.fromEntries(
    attributes.map((each) => [each.key, score(each.key, each.default) ?? null]),
  )
}

export function finalScores(choices: ScoreChoices, steps: Step[], attributes: Attributes): Scores {
  const base = baseScores(choices, attributes)
  const bonus = bonusOf(steps.find(({ type }) => type === 'abilities'))
  const most = typeof bonus?.max === 'number' ? bonus.max : Infinity
  return Object.fromEntries(
    attributes.map(({ key, default: usual = 0 }) => {
      const placed = bonus ? (choices.bonusPick[key] ?? 0) : 0
      return [key, Math.min(most, (base[key] ?? usual) + placed)]
    }),
  )
}

/** Pressing a bonus twice takes it back; one more than the pattern has moves it from whoever had it first. */
export function placeBonus(
  picks: Scores,
  attribute: string,
  value: number,
  pattern: number[],
): Scores {
  const placed = new Map(Object.entries(picks))
  if (placed.get(attribute) === value) {
    placed.delete(attribute)
    return Object.fromEntries(placed)
  }
  const copies = pattern.filter((each) => each === value).length
  if (copies === 0) return picks
  const holders = [...placed.keys()].filter((key) => key !== attribute && placed.get(key) === value)
  const moved = holders.slice(0, Math.max(0, holders.length - copies + 1))
  for (const key of moved) placed.delete(key)
  return Object.fromEntries(placed.set(attribute, value))
}

/** Whether every bonus is placed where it may be. `lookup` reads a property of a chosen entry by its path. */
export function bonusComplete(
  step: Step,
  { bonusPick, bonusPattern }: Pick<ScoreChoices, 'bonusPick' | 'bonusPattern'>,
  lookup: (path: unknown) => unknown,
): boolean {
  const bonus = bonusOf(step)
  const allowed = asList(lookup(bonus?.from))
  if (!bonus || allowed.length === 0) return true
  const placed = Object.entries(bonusPick).filter(([, value]) => value > 0)
  const pattern = asList(asList(bonus.patterns)[bonusPattern]).map(Number)
  const sorted = (values: number[]) => values.toSorted((a, b) => b - a).join()
  return (
    placed.every(([key]) => allowed.includes(key)) &&
    sorted(placed.map(([, value]) => value)) === sorted(pattern)
  )
}

function bonusOf(step: Step | undefined): Record<string, unknown> | null {
  return isRecord(step?.bonus) ? step.bonus : null
}
