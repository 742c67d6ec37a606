// With what a spell can be cast.
import type { PublicSheet } from '../../../../engine/types.ts'
import type { PackListFile } from '../pack-file.ts'

export interface Slots {
  level: number
  left: number
  max: number
  /** A second kind of slot, which all have one level and are asked for without naming it. */
  pact: boolean
}

const LEVELS = [1, 2, 3, 4, 5, 6, 7, 8, 9]

/** The slots that the character has at all, spent ones included. */
export function slotsOf(
  { slotPrefix = '', pactSlots, pactLevel = '' }: NonNullable<PackListFile['casting']>,
  { resources, values }: Pick<PublicSheet, 'resources' | 'values'>,
): Slots[] {
  const slots = (key: string | undefined, level: number, pact: boolean): Slots[] =>
    resources
      .filter((resource) => resource.key === key && resource.max > 0)
      .map(({ value, max }) => ({ level, left: value, max, pact }))
  return [
    ...LEVELS.flatMap((level) => slots(`${slotPrefix}${level}`, level, false)),
    ...slots(pactSlots, Number(values[pactLevel]) || 0, true),
  ]
}
