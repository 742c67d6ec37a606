import type { ReactNode } from 'react'
import './LoneCard.css'

/** All that a page has to say where it can't show what it is for. */
export function LoneCard({ children }: { children: ReactNode }) {
  return <main className="lone-card">{children}</main>
}
