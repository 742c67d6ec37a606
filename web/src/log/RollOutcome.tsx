import {
  isSaveAlone,
  type Judgement,
  type Outcome,
  type RollLine,
} from '../../../protocol/index.ts'
import { Tag } from '../ui/Tag.tsx'
import './RollOutcome.css'

const WORDS: Record<Outcome, string> = { crit: 'Critical hit!', hit: 'Hit', miss: 'Miss' }

type Judged = RollLine & { target: { name: string } }

/** What became of a roll at somebody. */
export function RollOutcome({ entry }: { entry: Judged }) {
  const { target, outcome, save, applied } = entry
  return (
    <footer className="roll-outcome" data-outcome={outcome}>
      → <b>{target.name}</b> {outcome && <strong>{WORDS[outcome]}</strong>}
      {save && (
        <span>
          {save.ability} save {save.total !== null && `${save.total} `}vs DC {save.dc}:{' '}
          <strong data-made={save.success}>{save.success ? 'made it' : 'failed'}</strong>{' '}
          {save.why && <Tag>{save.why}</Tag>}
        </span>
      )}
      {applied && !isSaveAlone(entry) && <Applied applied={applied} />}
    </footer>
  )
}

function Applied({ applied }: { applied: NonNullable<Judgement['applied']> }) {
  const { amount, healed, crit, notes, status } = applied
  return (
    <span>
      {' '}
      {healed ? `+${amount} HP` : `${amount} damage`}
      {crit && ' (critical)'}
      {notes && notes.length > 0 && ` · ${notes.join(', ')}`}
      {status && (
        <>
          {' · '}
          <span className="roll-status">{status}</span>
        </>
      )}
    </span>
  )
}
