import { isSaveAlone } from '../../../protocol/index.ts'
import type { TableHandle } from '../table/handle.ts'
import type { Entry } from '../table/types.ts'

/** Older ones have been read by then. */
const KEPT = 5

/** The log for whoever listens, while it is out of sight on a phone. */
export function ReadAloud({ table }: { table: Pick<TableHandle, 'use'> }) {
  const log = table.use((state) => state.log)
  return (
    <div className="unseen" role="log" aria-label="What happens at the table">
      {log.slice(-KEPT).map((entry) => (
        <p key={entry.id}>{inWords(entry)}</p>
      ))}
    </div>
  )
}

function inWords(entry: Entry): string {
  switch (entry.type) {
    case 'roll': {
      const { from, character, label, hits, total, target, outcome, save, applied, text } = entry
      const isAlone = isSaveAlone(entry)
      const rolled = hits === undefined ? total : `${hits} hits`
      const what = `${character || from}, ${label || 'roll'}`
      const came = outcome ?? (save && `${save.success ? 'made' : 'failed'} the save`)
      const became = target && `${target.name}${came ? `: ${came}` : ''}`
      // Less than was rolled, where somebody resists.
      const done =
        applied &&
        !isAlone &&
        [applied.healed ? `+${applied.amount} HP` : `${applied.amount} damage`, applied.status]
          .filter(Boolean)
          .join(', ')
      return [isAlone ? what : `${what}: ${rolled}`, became, done, text].filter(Boolean).join('. ')
    }
    case 'roll-set': {
      const { from, character, label, results } = entry
      return `${character || from}, ${label}: ${results.map(({ total }) => total).join(', ')}`
    }
    case 'secret-roll':
      return `${entry.from} rolled in secret.`
    case 'chat':
      return `${entry.from}: ${entry.text}`
    case 'link':
      return `${entry.from} shared ${entry.card.title}.`
    case 'system':
      return entry.text
  }
}
