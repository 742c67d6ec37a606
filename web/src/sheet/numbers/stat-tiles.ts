// Which of a row's values show, and how each stands to its limit.
import type { SeatSheet } from '../../../../protocol/index.ts'
import { displayValue, labelOf } from '../labels.ts'
import { keysOption } from '../options.ts'
import type { PackFile, SectionLayout } from '../pack-file.ts'

export interface StatTile {
  key: string
  label: string
  text: string
  /** The value and its limit, where a bar can show them. */
  bar: { value: number; limit: number } | null
  /** As it is written behind the value. */
  limit: string | null
  /** What it is more than, where that is too much. */
  over: string | null
  /** The level that all this experience is enough for. */
  waits: number | null
}

export function statTiles(pack: PackFile, sheet: SeatSheet, section: SectionLayout): StatTile[] {
  const hideZero = keysOption(section.hideZero)
  return keysOption(section.stats).flatMap((key): StatTile[] => {
    const value = sheet.values[key] ?? null
    if (value === null || (value === 0 && hideZero.includes(key))) return []
    const { outOf, display, formula } = pack.derived?.find((each) => each.key === key) ?? {}
    const limit = (outOf !== undefined && sheet.values[outOf]) || 0
    const limited = outOf !== undefined && (sheet.values[outOf] ?? null) !== null
    if (limited && limit === 0 && value === 0) return []
    const numbers = typeof value === 'number' && typeof limit === 'number'
    const isFull = limited && numbers && value >= limit
    const isExperience = pack.experience?.field !== undefined && formula === pack.experience.field
    const { level, max } = sheet.leveling ?? { level: 0, max: 0 }
    const bar = display === 'bar' && numbers && limit > 0 ? { value, limit } : null
    return [
      {
        key,
        label: labelOf(pack, key),
        text: displayValue(pack, key, value),
        bar,
        limit: limited ? (bar ? bar.limit.toLocaleString() : String(limit)) : null,
        over: isFull && !isExperience && value > limit ? labelOf(pack, outOf) : null,
        waits: isFull && isExperience && level < max ? level + 1 : null,
      },
    ]
  })
}
