// The ability scores of a character that is being built: a base by one of four methods, and bonuses placed on it.
import type { DiceGroup } from '../../../protocol/index.ts'
import { asList } from '../sheet/options.ts'
import type { PackFile } from '../sheet/pack-file.ts'
import { type AbilityRules, type BuilderStep, firstOf, type Path, type PointBuy } from './steps.ts'

type Attributes = NonNullable<PackFile['attributes']>
type Scores = Record<string, number>

export type ScoreMethod = 'standard' | 'pointBuy' | 'rolled' | 'manual'

export interface RolledScore {
  total: number
  dice: DiceGroup[]
}

export interface ScoreChoices {
  method: ScoreMethod
  /** The value of the standard array that each attribute was given. */
  standard: Scores
  pointBuy: Scores
  /** As typed. */
  manual: Record<string, unknown>
  rolled: RolledScore[] | null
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

/** Those that still wait for one. In a game with more attributes than there are values, the rest keep their usual. */
export function unscored(
  choices: ScoreChoices,
  { standardArray }: AbilityRules,
  attributes: Attributes,
): Attributes {
  const base = baseScores(choices, attributes)
  const without = attributes.filter(({ key }) => base[key] === null)
  const values = choices.method === 'rolled' ? choices.rolled : standardArray
  const spare = values ? Math.max(0, attributes.length - values.length) : 0
  return without.length > spare ? without : []
}

export function finalScores(
  choices: ScoreChoices,
  steps: BuilderStep[],
  attributes: Attributes,
): Scores {
  const base = baseScores(choices, attributes)
  const bonus = firstOf(steps, 'abilities')?.bonus
  return Object.fromEntries(
    attributes.map(({ key, default: usual = 0 }) => {
      const placed = bonus ? (choices.bonusPick[key] ?? 0) : 0
      return [key, Math.min(bonus?.max ?? Infinity, (base[key] ?? usual) + placed)]
    }),
  )
}

/** Every copy of a value goes to one attribute, and whoever has it goes on seeing it. */
export function standardValues(array: number[], given: Scores, attribute: string): number[] {
  const taken = (value: number) =>
    Object.keys(given).filter((key) => key !== attribute && given[key] === value).length
  return array.filter((value, place) => {
    const copies = array.slice(0, place + 1).filter((each) => each === value).length
    return copies > taken(value)
  })
}

/** The places of the rolled results that no other attribute has. */
export function rolledPlaces(results: unknown[], given: Scores, attribute: string): number[] {
  return [...results.keys()].filter(
    (place) => !Object.keys(given).some((key) => key !== attribute && given[key] === place),
  )
}

/** A score that isn't on the list costs what `otherwise` says. */
export const pointsSpent = ({ cost }: PointBuy, scores: Scores, otherwise: number): number =>
  Object.values(scores).reduce((sum, score) => sum + (cost[String(score)] ?? otherwise), 0)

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
  { bonus }: AbilityRules,
  { bonusPick, bonusPattern }: Pick<ScoreChoices, 'bonusPick' | 'bonusPattern'>,
  lookup: (path: Path) => unknown,
): boolean {
  const allowed = asList(lookup(bonus?.from))
  if (!bonus || allowed.length === 0) return true
  const placed = Object.entries(bonusPick).filter(([, value]) => value > 0)
  const sorted = (values: number[]) => values.toSorted((a, b) => b - a).join()
  return (
    placed.every(([key]) => allowed.includes(key)) &&
    sorted(placed.map(([, value]) => value)) === sorted(bonus.patterns[bonusPattern] ?? [])
  )
}
