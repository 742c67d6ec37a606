import { useRef } from 'react'
import type { TableHandle } from '../table/handle.ts'
import type { SharedCard } from '../table/types.ts'
import { DiceIcon } from '../ui/DiceIcon.tsx'
import { continuesChat } from './grouping.ts'
import { LogLine } from './LogLine.tsx'
import { useFollowedEnd } from './use-followed-end.ts'
import './LogView.css'

export function LogView({
  table,
  onOpenCard,
}: {
  table: TableHandle
  onOpenCard: (entry: SharedCard) => void
}) {
  const log = table.use((state) => state.log)
  const history = table.use((state) => state.history)
  const me = table.use((state) => state.me?.id)
  const box = useRef<HTMLDivElement>(null)
  const lines = useRef<HTMLDivElement>(null)
  useFollowedEnd(box, lines)

  // What was there before, or waits behind the history button, didn't just arrive.
  const old = useRef<Set<string>>(null)
  old.current ??= new Set(log.map(({ id }) => id))
  for (const { id } of history) old.current.add(id)
  const known = old.current

  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: who has no wheel scrolls it by the keyboard
    <div ref={box} className="log" role="log" aria-label="Table log" tabIndex={0}>
      <div ref={lines} className="log-lines">
        {log.length === 0 && (
          <p className="log-empty">
            <DiceIcon sides={20} size={44} />
            The table is quiet. Roll something.
          </p>
        )}
        {log.map((entry, place) => (
          <LogLine
            key={entry.id}
            entry={entry}
            again={continuesChat(entry, log[place - 1])}
            mine={'fromId' in entry && entry.fromId === me}
            fresh={!known.has(entry.id)}
            onOpenCard={onOpenCard}
          />
        ))}
      </div>
    </div>
  )
}
