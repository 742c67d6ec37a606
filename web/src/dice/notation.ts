/** Which dice of several count. */
export type Keep = 'all' | 'high' | 'low'

export interface Throw {
  count: number
  modifier: number
  keep: Keep
}

export const PLAIN: Throw = { count: 1, modifier: 0, keep: 'all' }

const KEPT: Record<Keep, string> = { all: '', high: 'kh1', low: 'kl1' }
const LABELS: Record<Keep, string> = { all: '', high: 'keep highest', low: 'keep lowest' }

/** One die has nothing to choose from, whatever was chosen for several. */
export const keepInForce = ({ count, keep }: Throw): Keep => (count > 1 ? keep : 'all')

export function notation(thrown: Throw, sides: number): string {
  const { count, modifier } = thrown
  const added = modifier === 0 ? '' : modifier > 0 ? `+${modifier}` : `-${-modifier}`
  return `${count}d${sides}${KEPT[keepInForce(thrown)]}${added}`
}

export const throwLabel = (thrown: Throw): string => LABELS[keepInForce(thrown)]
