// The map panel: what the server shows this seat of the map, and round it what may be done there. It decides nothing;
// every change is asked of the table and comes back with the next room.
import { useCallback, useMemo, useRef, useState } from 'react'
import type { RoomView, StairView } from '../../../protocol/index.ts'
import type { TableHandle } from '../table/handle.ts'
import { sendFile } from '../table/send-file.ts'
import { useReport } from '../table/use-report.ts'
import { Button } from '../ui/Button.tsx'
import { FileChooser } from '../ui/FileButton.tsx'
import { TOUCH, useMedia } from '../ui/use-media.ts'
import { createCamera } from './camera.ts'
import { EditingNote } from './EditingNote.tsx'
import { EmptyMap } from './EmptyMap.tsx'
import type { Placing, Tool } from './gestures.ts'
import { KeyHints } from './KeyHints.tsx'
import { keepRoom } from './keep-room.ts'
import { type Drawers, MapBar } from './MapBar.tsx'
import { MapStage } from './MapStage.tsx'
import { BuildTools } from './tools/BuildTools.tsx'
import { GridControls } from './tools/GridControls.tsx'
import { SceneShelf } from './tools/SceneShelf.tsx'
import { TokenBar } from './tools/TokenBar.tsx'
import { TokenTray } from './tools/TokenTray.tsx'
import { usePicture } from './use-picture.ts'
import { extentOf } from './viewport.ts'
import { ZoomButtons } from './ZoomButtons.tsx'
import './BattleMap.css'

interface MapProps {
  table: TableHandle
  /** Without it the map is part of the screen and can't be closed. */
  onClose?: () => void
}

export function BattleMap(props: MapProps) {
  const [select] = useState(keepRoom)
  const room = props.table.use(select)
  return room ? <MapOf {...props} room={room} /> : <section className="map" />
}

const NO_STAIRS: StairView[] = []
const PICTURES = 'image/png,image/jpeg,image/gif,image/webp'
/** A mouse finds it where it rests. */
const MORE_BY_FINGER = {
  wall: ' To take a wall down, press “Look” and double-tap one of its ends.',
  door: ' To lock or unlock a door, hold it.',
}

function MapOf({ table, onClose, room }: MapProps & { room: RoomView }) {
  const isGM = table.use(({ me }) => me?.isGM === true)
  const seatId = table.use(({ me }) => me?.id)
  const [camera] = useState(createCamera)
  const [tool, setTool] = useState<Tool>('select')
  const [snap, setSnap] = useState(true)
  const [toPlace, setToPlace] = useState<Placing | null>(null)
  const [pickedId, setPicked] = useState<string | null>(null)
  const [drawers, setDrawers] = useState<Drawers>({ tokens: false, maps: false })
  const { problem, report } = useReport(table)
  const [sending, setSending] = useState('')
  const touch = useMedia(TOUCH)
  const chooser = useRef<HTMLInputElement>(null)

  const { map, grid, tokens, walls, fog, editing, library = [] } = room
  // Stairs stand on the table's own map, also while a GM works on another.
  const stairs = editing ? NO_STAIRS : room.stairs
  const placing = editing ? null : toPlace
  const picture = usePicture(map?.url)
  const extent = useMemo(() => extentOf(grid, picture.size), [grid, picture.size])
  const isLost = map !== null && picture.state === 'none'
  const picked = tokens.find(({ id }) => id === pickedId)
  const hasContent = Boolean(map) || tokens.length > 0 || walls.length > 0 || grid.show

  const stopPlacing = useCallback(() => setToPlace(null), [])
  const choosePicture = () => chooser.current?.click()

  async function send(file: File) {
    // Why the last picture was refused says nothing of this one.
    report({})
    setSending(`Sending ${file.name}…`)
    const sent = sendFile(room.id, 'map', file, 'That upload didn’t work.')
    if (await report(sent)) camera.release()
    setSending('')
  }

  return (
    <section className="map" aria-label="Map">
      <h2 className="unseen">Map</h2>
      {isGM && (
        <>
          <MapBar
            table={table}
            room={room}
            isLost={isLost}
            drawers={drawers}
            onDrawer={(key) => setDrawers((open) => ({ ...open, [key]: !open[key] }))}
            sending={sending !== ''}
            onChoosePicture={choosePicture}
          >
            {hasContent && <BuildTools tool={tool} onTool={setTool} snap={snap} onSnap={setSnap} />}
            {/* Also when the grid was all there was to see: here it is shown again. */}
            <GridControls grid={grid} hasPicture={map !== null} rows={extent.rows} table={table} />
          </MapBar>
          <FileChooser ref={chooser} accept={PICTURES} onFile={send} />
          <EditingNote table={table} room={room} />
        </>
      )}
      <div className="map-body">
        {hasContent ? (
          <MapStage
            table={table}
            room={room}
            stairs={stairs}
            camera={camera}
            extent={extent}
            picture={picture}
            tool={tool}
            snap={snap}
            placing={placing}
            picked={pickedId}
            onPick={setPicked}
            onPlaced={stopPlacing}
            report={report}
          />
        ) : (
          <EmptyMap
            table={table}
            isGM={isGM}
            sending={sending !== ''}
            onChoosePicture={choosePicture}
          />
        )}
        {isGM && (drawers.tokens || drawers.maps) && (
          <div className="map-drawers">
            {drawers.tokens && <TokenTray table={table} tokens={tokens} report={report} />}
            {drawers.maps && (
              <SceneShelf
                table={table}
                library={library}
                stairs={stairs}
                placing={placing}
                onPlace={setToPlace}
                report={report}
              />
            )}
          </div>
        )}
        <div className="map-notes">
          {placing && (
            <p>
              {touch ? 'Tap' : 'Click'} the map where the stairs are.{' '}
              <Button look="link" onClick={stopPlacing}>
                Cancel
              </Button>
            </p>
          )}
          {isGM && tool !== 'select' && (
            <p>
              Drag across the map. Every square is {grid.feet} ft.
              {touch && MORE_BY_FINGER[tool]}
            </p>
          )}
          {sending && <p role="status">{sending}</p>}
          {picture.state === 'waiting' && (
            <p role="status" className="map-waiting">
              The map is on its way…
            </p>
          )}
          {problem && <p role="alert">{problem}</p>}
          {isGM && isLost && (
            <p role="alert">
              This picture can’t be shown. Add it again. If that doesn’t help, save it as a PNG and
              add that.
            </p>
          )}
          {fog && !tokens.some((token) => token.seatId === seatId) && (
            <p>
              You’re not on the map yet. The GM puts your token down, and then you’ll see what it
              sees.
            </p>
          )}
        </div>
        <div className="map-foot">
          {picked && (isGM || picked.seatId === seatId) && (
            <TokenBar
              token={picked}
              table={table}
              feet={grid.feet}
              isGM={isGM}
              sizes={room.mySizes}
              stairs={stairs}
              report={report}
            />
          )}
          <KeyHints
            building={placing !== null || (isGM && tool !== 'select')}
            locks={isGM && !touch}
          />
          {map && (
            <small>
              {touch ? 'Pinch' : 'Scroll'} to zoom, drag the map to move it
              {isGM && `, double-${touch ? 'tap' : 'click'} a token to remove it`}. One square is{' '}
              {grid.feet} ft.
            </small>
          )}
          {hasContent && <ZoomButtons camera={camera} />}
        </div>
        {onClose && (
          <Button className="map-close" size="icon" aria-label="Close the map" onClick={onClose}>
            ✕
          </Button>
        )}
      </div>
    </section>
  )
}
