import { type KeyboardEvent, memo, useState } from 'react'
import type { WallView } from '../../../protocol/index.ts'
import type { TableHandle } from '../table/handle.ts'
import { stretchWall, type WallEnd } from './gestures.ts'
import type { Hands } from './hands.ts'
import { standsAt, variables } from './variables.ts'

const TURNS: Record<string, number> = { PageDown: 1, PageUp: -1 }

/** Two grips a wall. The keyboard stops once for all of them and turns pages to the next, or eight hundred lie ahead. */
export const WallGrips = memo(function WallGrips({
  walls,
  table,
  hands,
}: {
  walls: WallView[]
  table: TableHandle
  hands: Hands
}) {
  const [stop, setStop] = useState(0)
  const last = walls.length * 2 - 1
  const turn = (event: KeyboardEvent<HTMLElement>) => {
    const by = TURNS[event.key]
    if (by === undefined) return
    event.preventDefault()
    const next = Math.min(last, Math.max(0, Math.min(stop, last) + by))
    event.currentTarget.querySelectorAll('button')[next]?.focus()
  }
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would need a legend of its own
    <div role="group" aria-label="Walls" onKeyDown={turn}>
      {walls.map((wall, i) =>
        ([1, 2] as const).map((end) => {
          const place = i * 2 + end - 1
          return (
            <Grip
              key={`${wall.id} ${end}`}
              wall={wall}
              end={end}
              table={table}
              hands={hands}
              place={place}
              stop={place === Math.min(stop, last)}
              onStop={setStop}
            />
          )
        }),
      )}
    </div>
  )
})

const Grip = memo(function Grip({
  wall: { id, x1, y1, x2, y2, door },
  end,
  table,
  hands,
  place,
  stop,
  onStop,
}: {
  wall: WallView
  end: 1 | 2
  table: TableHandle
  hands: Hands
  place: number
  stop: boolean
  onStop: (place: number) => void
}) {
  const ends = [
    { x: x1, y: y1 },
    { x: x2, y: y2 },
  ] as const
  const at = ends[end === 1 ? 0 : 1]
  const moved: WallEnd = { id, end, other: ends[end === 1 ? 1 : 0], door }
  return (
    <button
      type="button"
      className="map-grip map-piece"
      style={variables(standsAt(at))}
      title="Drag to stretch this wall · double-click to remove the wall"
      aria-label="Stretch this wall"
      tabIndex={stop ? 0 : -1}
      onFocus={() => onStop(place)}
      onPointerDown={(event) => hands.pointer.pressGrip(event, moved)}
      onDoubleClick={() => table.removeWall(id)}
      onKeyDown={(event) => {
        const grip = event.currentTarget
        if (event.key === 'Delete') table.removeWall(id)
        else hands.keys.pressPiece(event, at, (desk) => stretchWall(desk, grip, moved))
      }}
    />
  )
})
