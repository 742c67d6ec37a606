// The map itself in its window, layer over layer: picture, grid, walls and fog, and on them what hands can reach.
import { type FocusEvent, useCallback, useEffect, useLayoutEffect, useRef } from 'react'
import type { RoomView, StairView, TokenView } from '../../../protocol/index.ts'
import { FxCanvas } from '../fx/FxCanvas.tsx'
import { relayedAssetUrl } from '../service/relay.ts'
import type { TableHandle } from '../table/handle.ts'
import type { Report } from '../table/use-report.ts'
import type { Camera } from './camera.ts'
import { FogLayer } from './FogLayer.tsx'
import { GridLayer } from './GridLayer.tsx'
import { mayMove, type Placing, type Tool } from './gestures.ts'
import { useHands } from './hands.ts'
import { KEY_HINT } from './KeyHints.tsx'
import { pressDoor } from './press-door.ts'
import { StairButton } from './StairButton.tsx'
import { TokenButton } from './TokenButton.tsx'
import { DoorHandle } from './tools/DoorHandle.tsx'
import type { Picture } from './use-picture.ts'
import { type Extent, notchesOf, UNITS } from './viewport.ts'
import { WallGrips } from './WallGrips.tsx'
import { WallLayer } from './WallLayer.tsx'
import './MapStage.css'

interface StageProps {
  table: TableHandle
  room: RoomView
  stairs: StairView[]
  camera: Camera
  extent: Extent
  picture: Picture
  tool: Tool
  snap: boolean
  placing: Placing | null
  picked: string | null
  onPick: (tokenId: string | null) => void
  onPlaced: () => void
  report: Report
}

export function MapStage(props: StageProps) {
  const { table, room, stairs, camera, extent, picture, tool, snap, placing, picked, report } =
    props
  const window = useRef<HTMLDivElement>(null)
  const stage = useRef<HTMLDivElement>(null)
  const sketch = useRef<SVGPathElement>(null)
  const mark = useRef<HTMLElement>(null)
  const image = useRef<HTMLImageElement>(null)
  /** What keeps the focus while the whole window is without it. */
  const kept = useRef<Element>(null)
  const isGM = table.use(({ me }) => me?.isGM === true)
  const seatId = table.use(({ me }) => me?.id ?? '')
  const targetId = table.use((state) => state.targetId)
  const players = table.use((state) => state.players)
  const { map, grid, walls, fog, tokens } = room

  const hands = useHands({
    table,
    camera,
    extent,
    isGM,
    seatId,
    tool,
    snap,
    placing,
    sketch,
    mark,
    pick: props.onPick,
    stopPlacing: props.onPlaced,
    pressDoor,
    report,
  })
  useSecondTry(table, image)
  const shown = map?.url ?? `${extent.w} × ${extent.h}`
  useCamera(camera, extent, shown, { window, stage })
  // Without pictures, two maps may be told apart by their stairs alone.
  // biome-ignore lint/correctness/useExhaustiveDependencies: what a hand took on one map isn't put down on the next
  useEffect(() => hands.pointer.cancel, [hands, shown, stairs])

  const removeToken = useCallback(
    ({ id, label }: TokenView) => {
      if (confirm(`Take ${label} off the map?`)) table.removeToken(id)
    },
    [table],
  )
  const reachOf = ({ reach, size }: TokenView) =>
    reach && grid.feet && grid.squares ? (reach / grid.feet + size / 2) / grid.squares : null

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for a form
    <div
      ref={window}
      className="map-window"
      role="group"
      aria-label="The map on the table"
      aria-describedby={KEY_HINT}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: arrow keys move the map
      tabIndex={0}
      data-building={placing || (isGM && tool !== 'select') ? true : undefined}
      onPointerDownCapture={hands.pointer.press}
      onPointerDown={hands.pointer.pressMap}
      onPointerMove={hands.pointer.move}
      onPointerUp={hands.pointer.release}
      onPointerCancel={hands.pointer.cancel}
      onFocus={(event) => {
        leaveToChat(event)
        // Whoever comes back from another window finds the map as they left it.
        if (event.target === kept.current) return
        if (event.target.matches('.map-piece:focus-visible')) camera.reveal(event.target)
      }}
      onKeyDown={hands.keys.pressMap}
      onKeyUp={hands.keys.release}
      onBlur={() => {
        hands.keys.cancel()
        kept.current = document.activeElement
      }}
    >
      <div ref={stage} className="map-stage" data-picture={picture.state}>
        {map && (
          <img
            ref={image}
            key={map.url}
            src={relayedAssetUrl(map.url)}
            alt={map.label}
            draggable={false}
            onLoad={({ currentTarget }) => picture.loaded(map.url, currentTarget)}
            onError={() => picture.loaded(map.url, null)}
          />
        )}
        <svg
          className="map-lines"
          viewBox={`0 0 ${UNITS} ${UNITS}`}
          preserveAspectRatio="none"
          aria-hidden="true"
        >
          {grid.show && <GridLayer squares={extent.squares} rows={extent.rows} />}
          <path ref={sketch} className="map-sketch" />
          <WallLayer walls={walls} />
        </svg>
        {fog && <FogLayer key={`fog ${map?.url}`} fog={fog} extent={extent} />}
        {walls.map(
          (wall) =>
            wall.door && (
              <DoorHandle key={wall.id} door={wall} table={table} isGM={isGM} report={report} />
            ),
        )}
        {isGM && tool === 'select' && <WallGrips walls={walls} table={table} hands={hands} />}
        {stairs.map((stair) => (
          <StairButton key={stair.id} stair={stair} table={table} isGM={isGM} report={report} />
        ))}
        {tokens.map((token) => (
          <TokenButton
            key={token.id}
            token={token}
            color={players.find(({ id }) => id === token.seatId)?.color ?? token.color}
            tableId={room.id}
            hands={hands}
            movable={mayMove({ isGM, seatId }, token)}
            own={token.seatId === seatId}
            picked={token.id === picked}
            aimed={targetId !== null && token.combatantId === targetId}
            reach={token.id === picked || token.seatId === seatId ? reachOf(token) : null}
            onRemove={isGM ? removeToken : undefined}
          />
        ))}
        <i ref={mark} className="map-mark map-piece" />
        {/* Attacks happen on the table's own map. */}
        {!room.editing && <FxCanvas key={`effects ${map?.url}`} />}
      </div>
    </div>
  )
}

/** Only the keyboard stays on the map: after a click on it, Enter goes to the chat. */
function leaveToChat({ target, currentTarget }: FocusEvent<HTMLElement>): void {
  if (target === currentTarget && !target.matches(':focus-visible')) target.blur()
}

/** A picture that was lost with the connection is asked for again with the next one. */
function useSecondTry(table: TableHandle, image: { current: HTMLImageElement | null }): void {
  const session = table.use((state) => state.session)
  useEffect(() => {
    const { current } = image
    const lost = session > 1 && current?.complete && current.naturalWidth === 0
    if (lost) current.setAttribute('src', current.src)
  }, [session, image])
}

/** Keeps the map where it was put, until another one lies there. */
function useCamera(
  camera: Camera,
  extent: Extent,
  shown: string,
  { window, stage }: Record<'window' | 'stage', { current: HTMLElement | null }>,
): void {
  const before = useRef('')
  useLayoutEffect(() => {
    if (window.current && stage.current) return camera.attach(window.current, stage.current)
  }, [camera, window, stage])
  useLayoutEffect(() => {
    camera.show(extent, before.current !== shown)
    before.current = shown
  }, [camera, extent, shown])
  useEffect(() => {
    const element = window.current
    // React listens passively, and the page would scroll.
    const zoom = (event: WheelEvent) => {
      event.preventDefault()
      camera.zoom(notchesOf(event), { x: event.clientX, y: event.clientY })
    }
    // After a quick swipe the browser would take the next tap for the end of a scroll. What waits for a click is left
    // out: in Safari a finger that trembles on it would click nothing.
    const swipe = (event: TouchEvent) => {
      const clicked =
        event.target instanceof Element && event.target.closest('.map-door, .map-stairs')
      if (!clicked) event.preventDefault()
    }
    element?.addEventListener('wheel', zoom, { passive: false })
    element?.addEventListener('touchmove', swipe, { passive: false })
    return () => {
      element?.removeEventListener('wheel', zoom)
      element?.removeEventListener('touchmove', swipe)
    }
  }, [camera, window])
}
