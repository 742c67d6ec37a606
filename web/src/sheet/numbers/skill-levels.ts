import type { PackFile } from '../pack-file.ts'

export interface SkillState {
  proficient: boolean
  rank: number
}

type Steps = NonNullable<PackFile['skillLevels']>

export const NOT_TRAINED: SkillState = { proficient: false, rank: 0 }

const stateOf = ({ proficient, rank }: Steps[number]): SkillState => ({
  proficient: Boolean(proficient),
  rank: rank ?? 0,
})

/** The step a skill stands at; the first where it fits none. */
export function skillLevel(steps: Steps, { proficient, rank }: SkillState): number {
  const found = steps
    .map(stateOf)
    .findIndex((at) => at.proficient === proficient && at.rank === rank)
  return Math.max(0, found)
}

/** The step after a level, round and round. */
export function nextSkillState(steps: Steps, level: number): SkillState {
  const next = steps[(level + 1) % steps.length]
  return next ? stateOf(next) : NOT_TRAINED
}
