import { memo } from 'react'
import type { Entry, SharedCard } from '../table/types.ts'
import { Avatar } from '../ui/Avatar.tsx'
import { DiceIcon } from '../ui/DiceIcon.tsx'
import { formatTime } from '../ui/format-time.ts'
import { seatStyle } from '../ui/seat-colour.ts'
import { RollCard } from './RollCard.tsx'
import { RollSetCard } from './RollSetCard.tsx'
import './LogLine.css'

const MAX_FACTS = 4
const MAX_PROSE = 180

export const LogLine = memo(function LogLine({
  entry,
  again,
  mine,
  fresh,
  onOpenCard,
}: {
  entry: Entry
  /** Goes on under the head of the line before it. */
  again: boolean
  mine: boolean
  /** Arrived while somebody was looking. */
  fresh: boolean
  onOpenCard: (entry: SharedCard) => void
}) {
  switch (entry.type) {
    case 'roll':
      return <RollCard entry={entry} mine={mine} fresh={fresh} />
    case 'roll-set':
      return <RollSetCard entry={entry} fresh={fresh} />
    case 'secret-roll':
      return (
        <p className="log-note">
          <DiceIcon sides={20} size={16} />
          <span>
            <b className="seat-name" style={seatStyle(entry.color)}>
              {entry.from}
            </b>{' '}
            rolled in secret.
          </span>
          <time>{formatTime(entry.at)}</time>
        </p>
      )
    case 'chat':
      return (
        <article className="log-say" data-again={again || undefined}>
          {again ? <span /> : <Avatar name={entry.from} color={entry.color} />}
          <div>
            {!again && <Head entry={entry} />}
            <p dir="auto">{entry.text}</p>
          </div>
        </article>
      )
    case 'link':
      return (
        <article className="log-say">
          <Avatar name={entry.from} color={entry.color} />
          <div>
            <Head entry={entry}>shared {entry.card.listName && `from ${entry.card.listName}`}</Head>
            <CardButton entry={entry} onOpen={onOpenCard} />
          </div>
        </article>
      )
    case 'system':
      return <p className="log-note">{entry.text}</p>
    default:
      return null
  }
})

function Head({
  entry: { from, color, at },
  children,
}: {
  entry: { from: string; color: string; at: number }
  children?: React.ReactNode
}) {
  return (
    <header>
      <span>
        <b className="seat-name" style={seatStyle(color)}>
          {from}
        </b>{' '}
        {children}
      </span>
      <time>{formatTime(at)}</time>
    </header>
  )
}

function CardButton({ entry, onOpen }: { entry: SharedCard; onOpen: (entry: SharedCard) => void }) {
  const { title, facts, prose } = entry.card
  const text = prose[0]?.text ?? ''
  return (
    <button type="button" className="log-card" title="Open it" onClick={() => onOpen(entry)}>
      <span className="log-card-title">🔗 {title}</span>
      {facts.length > 0 && (
        <span className="log-card-facts">
          {facts.slice(0, MAX_FACTS).map(({ name, value }, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a card never changes, and two facts may share a name
            <span key={place}>
              <b>{name}</b> {value}
            </span>
          ))}
        </span>
      )}
      {text && <span>{shortened(text)}</span>}
    </button>
  )
}

function shortened(text: string): string {
  const letters = Array.from(text)
  if (letters.length <= MAX_PROSE) return text
  return `${letters.slice(0, MAX_PROSE).join('').trimEnd()}…`
}
