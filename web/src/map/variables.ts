import type { CSSProperties } from 'react'
import type { Point } from './viewport.ts'

/** Numbers and colours that a style sheet works with. */
export function variables(values: Record<`--${string}`, string | number>): CSSProperties {
  return values as CSSProperties
}

/** Where a piece stands on the map; goes with the class "map-piece". */
export const standsAt = ({ x, y }: Point) => ({ '--x': x, '--y': y })
