// What a pool of hit points looks like, by the words the server sent for every value of it.
import type { HealthStep } from '../../../../protocol/index.ts'

export interface Vitality {
  wounded: number
  /** Of the heart's height. */
  fraction: number
  down: boolean
  word: string | null
  color: string
}

export function vitalityOf(
  current: number,
  max: number,
  scale: HealthStep[] | null | undefined,
): Vitality {
  const fraction = max > 0 ? current / max : 0
  const step = scale?.find(({ from, upTo }) => from <= current && current <= upTo)
  return {
    wounded: Math.max(0, max - current),
    fraction,
    down: max > 0 && current <= 0,
    word: step?.name ?? null,
    color: step?.color ?? themeColor(fraction),
  }
}

function themeColor(fraction: number): string {
  if (fraction > 0.5) return 'var(--good)'
  return fraction > 0.25 ? 'var(--gold)' : 'var(--bad)'
}
