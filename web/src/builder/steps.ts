// The steps that a game system has for making a character. Nobody checked its file before.
import { isRecord } from '../../../engine/records.ts'
import { asList, keysOption, textOption } from '../sheet/options.ts'
import type { PackFile } from '../sheet/pack-file.ts'

/** Where a step finds something in an entry that was chosen before: "class.skills". */
export type Path = string | undefined

/** What a card says of its entry, when the entry has it. */
export interface Fact {
  prop: string
  label: string
  prefix: string
  suffix: string
}

export interface ChoiceRules {
  type: 'choice'
  title: string
  /** Of the character; its catalog is what can be chosen. */
  field: string
  blurb: string | undefined
  show: Fact[]
}

export interface PointBuy {
  budget: number
  min: number
  max: number
  /** By the score, as text. */
  cost: Record<string, number>
}

export interface RollRules {
  formula: string
  count: number
  tab: string
  explain: string | undefined
}

export interface Bonus {
  from: Path
  patterns: number[][]
  text: string | undefined
  max: number
}

export interface AbilityRules {
  type: 'abilities'
  title: string
  standardArray: number[] | null
  pointBuy: PointBuy | null
  roll: RollRules | null
  bonus: Bonus | null
}

export interface SkillRules {
  type: 'skills'
  title: string
  grant: Path
  from: Path
  count: Path
  grantText: string
  chooseText: string
}

export interface FinishRules {
  type: 'finish'
  title: string
  fields: string[]
}

/** Of a kind that this page doesn't know: there is nothing to do in it. */
export interface OtherRules {
  type: 'other'
  title: string
}

export type BuilderStep = ChoiceRules | AbilityRules | SkillRules | FinishRules | OtherRules
export type StepOf<Type extends BuilderStep['type']> = Extract<BuilderStep, { type: Type }>

const USUAL_ROLLS = 6

export const stepsOf = (pack: PackFile): BuilderStep[] =>
  asList(pack.builder?.steps).filter(isRecord).map(readStep)

export function firstOf<Type extends BuilderStep['type']>(
  steps: BuilderStep[],
  type: Type,
): StepOf<Type> | undefined {
  return steps.find((step): step is StepOf<Type> => step.type === type)
}

function readStep(step: Record<string, unknown>): BuilderStep {
  const title = textOption(step.title) ?? ''
  switch (step.type) {
    case 'choice':
      return {
        type: 'choice',
        title,
        field: textOption(step.field) ?? '',
        blurb: textOption(step.blurb),
        show: asList(step.show).filter(isRecord).map(readFact),
      }
    case 'abilities':
      return {
        type: 'abilities',
        title,
        standardArray: Array.isArray(step.standardArray) ? numbers(step.standardArray) : null,
        pointBuy: isRecord(step.pointBuy) ? readPointBuy(step.pointBuy) : null,
        roll: isRecord(step.roll) ? readRoll(step.roll) : null,
        bonus: isRecord(step.bonus) ? readBonus(step.bonus) : null,
      }
    case 'skills':
      return {
        type: 'skills',
        title,
        grant: textOption(step.grant),
        from: textOption(step.from),
        count: textOption(step.count),
        grantText: textOption(step.grantText) ?? 'Already yours',
        chooseText: textOption(step.chooseText) ?? 'Choose',
      }
    case 'finish':
      return { type: 'finish', title, fields: keysOption(step.fields) }
    default:
      return { type: 'other', title }
  }
}

const readFact = ({ prop, label, prefix, suffix }: Record<string, unknown>): Fact => ({
  prop: textOption(prop) ?? '',
  label: textOption(label) ?? '',
  prefix: textOption(prefix) ?? '',
  suffix: textOption(suffix) ?? '',
})

const readPointBuy = ({ budget, min, max, cost }: Record<string, unknown>): PointBuy => ({
  budget: Number(budget) || 0,
  min: numberOr(-Infinity, min),
  max: numberOr(Infinity, max),
  cost: isRecord(cost)
    ? Object.fromEntries(Object.entries(cost).map(([score, points]) => [score, Number(points)]))
    : {},
})

const readRoll = ({ formula, count, tab, explain }: Record<string, unknown>): RollRules => ({
  formula: textOption(formula) ?? '',
  count: numberOr(USUAL_ROLLS, count),
  tab: textOption(tab) ?? 'Roll the dice',
  explain: textOption(explain),
})

const readBonus = ({ from, patterns, text, max }: Record<string, unknown>): Bonus => ({
  from: textOption(from),
  patterns: asList(patterns).map((pattern) => numbers(asList(pattern))),
  text: textOption(text),
  max: numberOr(Infinity, max),
})

const numbers = (values: unknown[]): number[] => values.map(Number).filter(Number.isFinite)
const numberOr = (usual: number, value: unknown): number =>
  typeof value === 'number' ? value : usual
