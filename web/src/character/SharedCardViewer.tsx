import type { SharedCard } from '../table/TableScreen.tsx'
import { Dialog } from '../ui/Dialog.tsx'
import { seatStyle } from '../ui/seatColour.ts'
import './SharedCardViewer.css'

/** A card that somebody shared into the chat, to read. */
export function SharedCardViewer({ entry, onClose }: { entry: SharedCard; onClose: () => void }) {
  const { card } = entry
  if (!card) return null
  return (
    <Dialog title={card.title} onClose={onClose}>
      <p className="shared-by">
        Shared by{' '}
        <span className="seat-name" style={seatStyle(entry.color)}>
          {entry.from}
        </span>
        {card.listName && ` from ${card.listName}`}
      </p>
      {card.facts.length > 0 && (
        <dl className="card-facts">
          {card.facts.map(({ name, value }) => (
            <div key={name}>
              <dt>{name}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
      )}
      {card.prose.map(({ name, text }, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a card never changes
        <section className="card-prose" key={place}>
          {place > 0 && name && <h3 className="label">{name}</h3>}
          <p>{text}</p>
        </section>
      ))}
      {card.prose.length === 0 && <p className="shared-by">No description for this one.</p>}
    </Dialog>
  )
}
