import { useRef, useState } from 'react'
import type { SeatId } from '../../../protocol/index.ts'
import { tableAssetUrl } from '../service/relay.ts'
import { sendFile } from '../table/send-file.ts'
import { FileChooser } from '../ui/FileButton.tsx'
import { seatStyle } from '../ui/seat-colour.ts'
import { useAsked } from '../ui/use-asked.ts'
import './PortraitPicker.css'
import type { SheetTable } from '../sheet/types.ts'

const PICTURES = 'image/png,image/jpeg,image/gif,image/webp,image/avif,image/bmp,image/x-icon'

/**
 * The seat's picture, which its token on the map wears too; without one, the first letters of the character's name on
 * the seat's colour. On the own sheet a press chooses another.
 */
export function PortraitPicker({
  table,
  name,
  seatId,
  mine,
}: {
  table: SheetTable
  name: string
  seatId: SeatId | undefined
  mine: boolean
}) {
  const tableId = table.use(({ room, roomId }) => room?.id ?? roomId)
  const color = table.use(({ players }) => players.find(({ id }) => id === seatId)?.color)
  const picture = table.use(({ players }) => players.find(({ id }) => id === seatId)?.portrait)
  const [missing, setMissing] = useState<string | null>(null)
  const chooser = useRef<HTMLInputElement>(null)
  const { busy: sending, problem, ask } = useAsked()

  const send = (file: File) =>
    ask(() => sendFile(tableId, 'portrait', file, 'That picture didn’t go through.'))

  const asks = 'Choose a picture for your character'
  return (
    <>
      <span className="portrait">
        <button
          type="button"
          style={color ? seatStyle(color) : undefined}
          title={mine ? asks : name}
          aria-label={mine ? asks : `${name}’s picture`}
          disabled={!mine || sending}
          onClick={() => chooser.current?.click()}
        >
          {picture && picture !== missing ? (
            <img
              src={tableAssetUrl(tableId, 'image', picture)}
              alt=""
              onError={() => setMissing(picture)}
            />
          ) : (
            [...name.trim()].slice(0, 2).join('') || '?'
          )}
          {mine && <i aria-hidden="true">✎</i>}
        </button>
        {sending && <output>Sending…</output>}
      </span>
      {mine && <FileChooser ref={chooser} accept={PICTURES} onFile={send} />}
      {problem && (
        <p className="portrait-problem" role="alert">
          {problem}
        </p>
      )}
    </>
  )
}
