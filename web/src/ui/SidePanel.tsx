import { type ReactNode, useRef } from 'react'
import { Button } from './Button.tsx'
import { useKeyboardFocus } from './useKeyboardFocus.ts'
import './SidePanel.css'

/** What lies beside the table: a header, tabs where it has any, and one scrolling body. */
export function SidePanel({
  label,
  head,
  closeLabel,
  onClose,
  tabs,
  children,
}: {
  label: string
  head: ReactNode
  closeLabel: string
  onClose: () => void
  tabs?: ReactNode
  children: ReactNode
}) {
  const panel = useRef<HTMLElement>(null)
  useKeyboardFocus(panel)
  return (
    <aside ref={panel} className="side-panel" data-layer aria-label={label} tabIndex={-1}>
      <header>
        {head}
        <Button look="quiet" size="icon" aria-label={closeLabel} onClick={onClose}>
          ✕
        </Button>
      </header>
      {tabs}
      <div className="side-panel-body">{children}</div>
    </aside>
  )
}
