import { Button } from '../ui/Button.tsx'
import type { Camera } from './camera.ts'

/** Of the mouse wheel, for one press of a button. */
const NOTCHES = 2

export function ZoomButtons({ camera }: { camera: Camera }) {
  return (
    <div className="map-zoom">
      <Button size="icon" aria-label="Zoom in" onClick={() => camera.zoom(NOTCHES)}>
        +
      </Button>
      <Button size="icon" aria-label="Zoom out" onClick={() => camera.zoom(-NOTCHES)}>
        −
      </Button>
      <Button
        size="icon"
        aria-label="Fit the map back on screen"
        title="Fit the map back on screen"
        onClick={camera.fit}
      >
        ⤢
      </Button>
    </div>
  )
}
