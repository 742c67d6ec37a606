import { memo } from 'react'
import { gridPath } from './viewport.ts'

/** A dark line with a faint light one under it, so that it shows on any picture. */
export const GridLayer = memo(function GridLayer({
  squares,
  rows,
}: {
  squares: number
  rows: number
}) {
  const lines = gridPath({ squares, rows })
  return (
    <g className="map-grid">
      <path d={lines} />
      <path d={lines} />
    </g>
  )
})
