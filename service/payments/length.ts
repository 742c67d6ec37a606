// How long something is given for. Months and years are those of the calendar: from the 15th to the 15th.
import type { Interval, IsoTime, Milliseconds } from '../../protocol/index.ts'

const UNITS = { d: 'day', w: 'week', m: 'month', y: 'year' } as const

type Unit = keyof typeof UNITS

const isUnit = (letter: string): letter is Unit => Object.hasOwn(UNITS, letter)

/** A day that the month doesn't have rolls over into the next one. */
function later(from: Milliseconds, count: number, unit: Unit): IsoTime {
  const end = new Date(from)
  if (unit === 'd') end.setDate(end.getDate() + count)
  if (unit === 'w') end.setDate(end.getDate() + 7 * count)
  if (unit === 'm') end.setMonth(end.getMonth() + count)
  if (unit === 'y') end.setFullYear(end.getFullYear() + count)
  return end.toISOString()
}

/** When a membership that is paid now falls due again. */
export function periodFrom(paid: Milliseconds, interval: Interval | null): IsoTime {
  return later(paid, 1, interval === 'year' ? 'y' : 'm')
}

/** What an admin typed: "7d", "2w", "3m", "1y", or nothing for good. A number alone is never guessed at. */
export function parseLength(
  typed: string,
  from: Milliseconds = Date.now(),
): { until: IsoTime | null; words: string } | { error: string } {
  const length = typed.trim()
  if (!length) return { until: null, words: 'for good' }
  const [, digits, letter = ''] = /^(\d{1,4})\s*([dwmy])$/i.exec(length) ?? []
  const count = Number(digits)
  const unit = letter.toLowerCase()
  if (!isUnit(unit) || count < 1) {
    return {
      error:
        'Say how long as a number and a letter: 7d (days), 2w (weeks), 3m (months), 1y (years) -- or leave it empty for good.',
    }
  }
  const words = `for ${count} ${UNITS[unit]}${count === 1 ? '' : 's'}`
  return { until: later(from, count, unit), words }
}
