/** As many digits as are always exact. */
const WHOLE = /^-?\d{1,15}$/

export interface Range {
  min?: number | undefined
  max?: number | undefined
}

/** The lowest value wins where the highest lies below it. */
export const within = (value: number, { min = -Infinity, max = Infinity }: Range): number =>
  Math.max(min, Math.min(max, value))

/** A typed number held within its range; null while it is half typed. */
export function wholeNumber(text: string, range: Range): number | null {
  return WHOLE.test(text) ? within(Number(text), range) : null
}

/** Only what a whole number is written with. */
export const digitsOf = (typed: string): string => typed.replaceAll(/[^\d-]/g, '')
