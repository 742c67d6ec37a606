// Times as whoever reads them writes them.
import type { IsoTime } from '../../protocol/accounts.ts'
import type { Milliseconds } from '../../protocol/basics.ts'

type Time = IsoTime | Milliseconds

const MINUTE: Milliseconds = 60_000

const DAY = { year: 'numeric', month: 'numeric', day: 'numeric' } as const
const day = new Intl.DateTimeFormat(undefined, DAY)
const dayAndTime = new Intl.DateTimeFormat(undefined, {
  ...DAY,
  hour: 'numeric',
  minute: '2-digit',
})

/** 12/30/2026 */
export const dateOf = (time: Time): string => day.format(new Date(time))

/** 12/30/2026, 11:48 PM */
export const dateAndTimeOf = (time: Time): string => dayAndTime.format(new Date(time))

/** How long ago it was; from a day on, its date. */
export function ago(time: Time, now: Milliseconds = Date.now()): string {
  const minutes = Math.round((now - new Date(time).getTime()) / MINUTE)
  if (minutes < 1) return 'just now'
  if (minutes < 60) return `${minutes} min ago`
  if (minutes < 24 * 60) return `${Math.round(minutes / 60)} h ago`
  return dateOf(time)
}
