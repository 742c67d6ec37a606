import type { Milliseconds } from '../../protocol/basics.ts'

const DAY: Milliseconds = 24 * 60 * 60 * 1000

const date = new Intl.DateTimeFormat(undefined, { day: 'numeric', month: 'short' })

/** How long ago a game was saved; from a month on, its date. */
export function when(savedAt: Milliseconds | null | undefined, now = Date.now()): string {
  if (!savedAt) return ''
  const days = Math.floor((now - savedAt) / DAY)
  if (days <= 0) return 'today'
  if (days === 1) return 'yesterday'
  return days < 30 ? `${days} days ago` : date.format(savedAt)
}
