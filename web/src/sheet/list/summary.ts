/*
 * Turns a row's values into one line by dropping the empty ones, dressing the rest with prefix and
 * suffix, and joining them in the order the list's summary gives.
 */
import { asList } from '../options.ts'
import type { PackListFile } from '../pack-file.ts'

/** The one line that says what matters about a row. */
export function summaryText(
  { summary }: PackListFile,
  values: Readonly<Record<string, unknown>>,
): string {
  return asList(summary)
    .filter(({ column, skip }) => {
      const value = values[column]
      // A 0 is shown unless the column's skip is 0 too.
      return (
        value !== undefined && value !== null && value !== '' && value !== false && value !== skip
      )
    })
    .map(({ column, prefix = '', suffix = '', format }) => {
      const value = values[column]
      const text =
        format === 'modifier' && typeof value === 'number' ? signed(value) : String(value)
      return prefix + text + suffix
    })
    .join(' · ')
}

/**
 * Zero gets a plus as well: 0 becomes +0.
 */
export const signed = (value: number): string => (value < 0 ? String(value) : `+${value}`)
