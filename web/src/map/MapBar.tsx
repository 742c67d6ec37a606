// What the GM does with the map as a whole.
import type { ReactNode } from 'react'
import type { RoomView } from '../../../protocol/index.ts'
import type { TableHandle } from '../table/handle.ts'
import { Button } from '../ui/Button.tsx'

export interface Drawers {
  tokens: boolean
  maps: boolean
}

export function MapBar({
  table,
  room: { map, fogOn, editing, library = [] },
  isLost,
  drawers,
  onDrawer,
  sending,
  onChoosePicture,
  children,
}: {
  table: TableHandle
  room: RoomView
  /** The map’s picture can’t be shown, so a new one may take its place. */
  isLost: boolean
  drawers: Drawers
  onDrawer: (drawer: keyof Drawers) => void
  sending: boolean
  onChoosePicture: () => void
  children: ReactNode
}) {
  return (
    <div className="map-bar">
      <Button
        look="quiet"
        size="small"
        aria-pressed={drawers.tokens}
        onClick={() => onDrawer('tokens')}
      >
        Tokens
      </Button>
      <Button
        look="quiet"
        size="small"
        aria-pressed={drawers.maps}
        onClick={() => onDrawer('maps')}
      >
        Maps{library.length > 1 && ` (${library.length})`}
      </Button>
      <Button
        asks
        look="quiet"
        size="small"
        title={isLost ? undefined : whereItGoes(Boolean(map), Boolean(editing))}
        off={sending}
        onClick={onChoosePicture}
      >
        {map ? 'Change' : 'Add a map'}
      </Button>
      <Button
        asks
        look="quiet"
        size="small"
        aria-pressed={fogOn}
        title="Fog of war for the players. You always see everything."
        onClick={() => table.setFog(!fogOn)}
      >
        Fog {fogOn ? 'on' : 'off'}
      </Button>
      {/* It clears the table's map, whatever map a GM is working on. */}
      {map && !editing && (
        <Button
          asks
          look="quiet"
          size="small"
          onClick={() => {
            if (confirm('Clear the map, its walls and every token?')) table.clearMap()
          }}
        >
          Clear
        </Button>
      )}
      {children}
    </div>
  )
}

function whereItGoes(hasPicture: boolean, preparing: boolean): string {
  if (!hasPicture && preparing) {
    return 'The picture goes on the map you’re working on. The table sees nothing of it.'
  }
  const kept = 'without tokens. This one stays under Maps.'
  return preparing
    ? `You go on with a new map, ${kept} The table sees nothing of it.`
    : `A new map goes on the table, ${kept}`
}
