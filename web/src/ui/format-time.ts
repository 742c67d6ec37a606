import type { Milliseconds } from '../../../protocol/index.ts'

const clock = new Intl.DateTimeFormat(undefined, { hour: 'numeric', minute: '2-digit' })

/** The local time of day; nothing for no time. */
export function formatTime(at: Milliseconds | null | undefined): string {
  return at ? clock.format(at) : ''
}
