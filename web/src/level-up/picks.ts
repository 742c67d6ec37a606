// What a player chose for the next level, and whether it is all that the level asks for.
import { isRecord, own } from '../../../engine/records.ts'
import type { LevelChoice } from '../../../engine/types.ts'
import type { LevelUpRequest } from '../../../protocol/index.ts'
import { keysOption } from '../sheet/options.ts'
import type { PackEntry, PackFile } from '../sheet/pack-file.ts'

export type Picks = LevelUpRequest['choices']
export type Pick = Picks[string]
export type Increases = Record<string, number>

/** What a feat adds to the scores. */
export interface Increase {
  choose: 'any' | string[]
  amount: number
  /** The points may go to as many scores. */
  split: boolean
  max: number | undefined
}

/** No score goes higher, where nobody says otherwise. */
const HIGHEST = 30

export function increaseOf(entry: PackEntry | undefined): Increase | null {
  const asked = entry?.increase
  if (!isRecord(asked)) return null
  return {
    choose: asked.choose === 'any' ? 'any' : keysOption(asked.choose),
    amount: Math.floor(Number(asked.amount)) || 0,
    split: asked.split === true,
    max: typeof asked.max === 'number' ? asked.max : undefined,
  }
}

export function isMade(
  choice: LevelChoice,
  pick: Pick | undefined,
  entry: PackEntry | undefined,
): boolean {
  if (!pick) return choice.optional
  if (choice.kind === 'field') return Boolean(pick.ref) || Boolean(pick.name?.trim())
  if (!entry) return false
  const increase = increaseOf(entry)
  const points = Object.values(pick.increases ?? {}).reduce((sum, each) => sum + each, 0)
  return !increase || points === increase.amount
}

export interface Raised {
  key: string
  name: string
  from: number
  to: number
  /** Whether it can take them all. */
  fits: boolean
}

/** What so many points would do to each score that may have them. */
export function raisedBy(
  points: number,
  { choose, max }: Increase,
  pack: PackFile,
  scores: Record<string, unknown>,
): Raised[] {
  return (pack.attributes ?? [])
    .filter(({ key }) => choose === 'any' || choose.includes(key))
    .map(({ key, name = key, max: highest = HIGHEST }) => {
      const from = Number(own(scores, key)) || 0
      const cap = Math.min(max ?? HIGHEST, highest)
      return { key, name, from, to: Math.min(from + points, cap), fits: from + points <= cap }
    })
}
