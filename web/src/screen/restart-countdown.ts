import type { Milliseconds } from '../../../protocol/index.ts'
import type { TableState } from '../table/types.ts'

/** Counted from the notice's arrival: the server's clock may be minutes off this one. */
export function secondsLeft(
  { at, inMs, arrivedAt }: NonNullable<TableState['restartInfo']>,
  now: Milliseconds,
): number {
  const total = Number.isFinite(inMs) ? inMs : at - arrivedAt
  return Math.max(0, Math.round((total - (now - arrivedAt)) / 1000))
}

export function spelled(seconds: number): string {
  if (seconds < 60) return `${seconds}s`
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`
}
