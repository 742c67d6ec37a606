import { memo } from 'react'
import type { WallView } from '../../../protocol/index.ts'
import { linePath } from './viewport.ts'

type Look = 'wall' | 'door' | 'open' | 'locked'

const LOOKS: Look[] = ['wall', 'open', 'door', 'locked']

function lookOf({ door, open, locked }: WallView): Look {
  if (!door) return 'wall'
  if (locked) return 'locked'
  return open ? 'open' : 'door'
}

/** All walls of one look are one path: a map may hold four hundred. */
export const WallLayer = memo(function WallLayer({ walls }: { walls: WallView[] }) {
  return LOOKS.map((look) => {
    const lines = walls
      .filter((wall) => lookOf(wall) === look)
      .map(({ x1, y1, x2, y2 }) => linePath({ x: x1, y: y1 }, { x: x2, y: y2 }))
      .join('')
    return lines ? (
      <g key={look} className="map-wall" data-look={look}>
        <path d={lines} />
        <path d={lines} />
      </g>
    ) : null
  })
})
