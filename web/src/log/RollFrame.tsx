import type { ReactNode } from 'react'
import type { Stamp } from '../../../protocol/index.ts'
import { Avatar } from '../ui/Avatar.tsx'
import { formatTime } from '../ui/format-time.ts'
import { seatStyle } from '../ui/seat-colour.ts'
import './RollFrame.css'

/** The card around a roll, in its roller's colour. */
export function RollFrame({
  entry: { from, color, character, at },
  mine = false,
  secret = false,
  fresh,
  extreme,
  head,
  children,
}: {
  entry: Stamp & { from: string; color: string; character?: string | null }
  mine?: boolean
  secret?: boolean
  fresh: boolean
  extreme?: 'peak' | 'floor' | undefined
  head: ReactNode
  children: ReactNode
}) {
  return (
    <article
      className="roll"
      style={seatStyle(color)}
      data-mine={mine || undefined}
      data-secret={secret || undefined}
      data-fresh={fresh || undefined}
      data-extreme={extreme}
    >
      <header>
        <div>
          <Avatar name={from} color={color} size={24} />
          <b className="name">{character || from}</b>
          {character && character !== from && <span>{from}</span>}
          {head}
        </div>
        <time>{formatTime(at)}</time>
      </header>
      {children}
    </article>
  )
}
