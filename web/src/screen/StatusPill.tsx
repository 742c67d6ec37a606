import type { Status } from '../table/types.ts'
import './StatusPill.css'

const WORDS: Partial<Record<Status, string>> = { online: 'Connected', reconnecting: 'Reconnecting' }

export function StatusPill({ status }: { status: Status }) {
  return (
    <output className={`status-pill ${status}`}>
      <i aria-hidden="true" />
      <span>{WORDS[status] ?? 'Connecting'}</span>
    </output>
  )
}
