import type { ReactNode } from 'react'

/** The head of a side panel: its name, and one line of facts. */
export function PanelTitle({ title, facts }: { title: string; facts?: ReactNode }) {
  return (
    <div>
      <h2 className="name">{title}</h2>
      {facts && <p className="hint">{facts}</p>}
    </div>
  )
}
