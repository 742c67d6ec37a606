import type { TableHandle } from '../table/handle.ts'
import { Button } from '../ui/Button.tsx'

export function EmptyMap({
  table,
  isGM,
  sending,
  onChoosePicture,
}: {
  table: TableHandle
  isGM: boolean
  sending: boolean
  onChoosePicture: () => void
}) {
  if (!isGM) return <p className="map-empty">The GM hasn’t put a map out yet.</p>
  return (
    <div className="map-empty">
      <p>Nothing on the table yet. Add an image to play on, or start with a plain grid.</p>
      <Button asks look="main" off={sending} onClick={onChoosePicture}>
        Add an image
      </Button>
      <Button asks onClick={() => table.setGrid({ squares: 20, feet: 5, show: true })}>
        Use a blank grid
      </Button>
    </div>
  )
}
