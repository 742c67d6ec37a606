import type { SeatId } from '../../../protocol/index.ts'
import type { TableHandle } from '../table/handle.ts'
import { tableAssetUrl } from '../table/relay.ts'
import { seatStyle } from '../ui/seat-colour.ts'

/** The seat's picture, or the first letters of the character's name on the seat's colour. */
export function SheetPortrait({
  table,
  seatId,
  name,
}: {
  table: TableHandle
  seatId: SeatId | undefined
  name: string
}) {
  const tableId = table.use(({ roomId }) => roomId)
  const color = table.use(({ players }) => players.find(({ id }) => id === seatId)?.color)
  const picture = table.use(({ players }) => players.find(({ id }) => id === seatId)?.portrait)
  return (
    <span
      className="sheet-portrait"
      style={color ? seatStyle(color) : undefined}
      aria-hidden="true"
    >
      {picture ? (
        <img src={tableAssetUrl(tableId, 'image', picture)} alt="" />
      ) : (
        [...name.trim()].slice(0, 2).join('') || '?'
      )}
    </span>
  )
}
