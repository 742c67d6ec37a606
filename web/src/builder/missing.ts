// What has to be decided before a step may be left, in words that say how.
import { own } from '../../../engine/records.ts'
import type { PackFile } from '../sheet/pack-file.ts'
import { type BuilderDraft, lookupIn, skillsOffered } from './draft.ts'
import { bonusComplete, pointsSpent, unscored } from './scores.ts'
import type { AbilityRules, BuilderStep, SkillRules } from './steps.ts'

/** More than any budget holds. */
const NOT_FOR_SALE = 99

/** One sentence; empty when nothing is missing and the step may be left. */
export function missingIn(step: BuilderStep, pack: PackFile, draft: BuilderDraft): string {
  if (step.type === 'choice') {
    return own(draft.fields, step.field) ? '' : 'Choose one to go on.'
  }
  if (step.type === 'abilities') return missingScores(step, pack, draft)
  if (step.type === 'skills') return missingSkills(step, pack, draft)
  return ''
}

function missingScores(step: AbilityRules, pack: PackFile, draft: BuilderDraft): string {
  const { method, rolled, pointBuy } = draft
  const attributes = pack.attributes ?? []
  if (method === 'standard' && !step.standardArray) return 'Choose how to set the scores.'
  if (method === 'rolled' && !rolled) return 'Roll for your scores.'
  if (method === 'standard' || method === 'rolled') {
    const without = unscored(draft, step, attributes)
    if (without.length > 0) {
      if (without.length === attributes.length) return 'Give each of them a score.'
      return `Still without a score: ${without.map(({ key, name }) => name ?? key).join(', ')}.`
    }
  }
  if (method === 'pointBuy' && step.pointBuy) {
    const { budget, cost } = step.pointBuy
    const unsold = attributes.filter(({ key }) => cost[String(pointBuy[key])] === undefined)
    const spent = pointsSpent(step.pointBuy, pointBuy, NOT_FOR_SALE)
    if (spent > budget) {
      return unsold.length > 0
        ? `These scores can’t be bought: ${unsold.map(({ key, name }) => name ?? key).join(', ')}.`
        : `Take back ${points(spent - budget)}.`
    }
  }
  return bonusComplete(step, draft, lookupIn(pack, draft)) ? '' : missingBonus(step, draft)
}

function missingBonus({ bonus }: AbilityRules, { bonusPattern, bonusPick }: BuilderDraft): string {
  const left = [...(bonus?.patterns[bonusPattern] ?? [])]
  for (const value of Object.values(bonusPick)) {
    const place = left.indexOf(value)
    if (place >= 0) left.splice(place, 1)
  }
  return left.length > 0
    ? `Still to place: ${left.map((value) => `+${value}`).join(', ')}.`
    : 'Place each bonus where it may be.'
}

const points = (count: number) => (count === 1 ? '1 point' : `${count} points`)

function missingSkills(step: SkillRules, pack: PackFile, draft: BuilderDraft): string {
  const { open, count } = skillsOffered(step, lookupIn(pack, draft))
  const left = count - draft.skills.length
  if (left === 0) return ''
  if (left < 0) return `Take back ${-left}.`
  return open.length < count
    ? 'There are too few to choose from here. Go back and choose differently.'
    : `Choose ${left} more.`
}
