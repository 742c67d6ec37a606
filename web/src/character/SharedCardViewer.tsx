import { CardBody } from '../sheet/catalog/CardBody.tsx'
import type { SharedCard } from '../table/types.ts'
import { Dialog } from '../ui/Dialog.tsx'
import { seatStyle } from '../ui/seat-colour.ts'
import './SharedCardViewer.css'

/** A card that somebody shared into the chat, to read. */
export function SharedCardViewer({ entry, onClose }: { entry: SharedCard; onClose: () => void }) {
  const { card } = entry
  if (!card) return null
  return (
    <Dialog title={card.title} onClose={onClose}>
      <p className="shared-by">
        Shared by{' '}
        <b className="seat-name" style={seatStyle(entry.color)}>
          {entry.from}
        </b>
        {card.listName && ` from ${card.listName}`}
      </p>
      <CardBody facts={card.facts} texts={card.prose} />
    </Dialog>
  )
}
