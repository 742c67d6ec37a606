import { type ReactNode, useId } from 'react'
import './PanelPart.css'

/** One of the parts of a side panel: its name, what can be done with all of it, and what it holds. */
export function PanelPart({
  title,
  beside,
  children,
}: {
  title: string
  /** At the end of the line with the name. */
  beside?: ReactNode
  children: ReactNode
}) {
  const id = useId()
  return (
    <section className="panel-part" aria-labelledby={id}>
      <header>
        <h3 id={id} className="name">
          {title}
        </h3>
        {beside}
      </header>
      {children}
    </section>
  )
}
