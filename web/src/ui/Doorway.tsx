import type { ReactNode } from 'react'
import './Doorway.css'

/** What stands around whoever isn't at a table: the gate, the account's pages, a notice on the way. */
export function Doorway({ returning, children }: { returning?: boolean; children: ReactNode }) {
  return (
    <div className="doorway" data-returning={returning || undefined}>
      {children}
    </div>
  )
}
