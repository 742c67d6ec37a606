import type { ReactNode } from 'react'
import { Button } from './Button.tsx'
import { Modal } from './Modal.tsx'
import './Dialog.css'

export function Dialog({
  title,
  closeLabel = 'Close',
  actions,
  onClose,
  children,
}: {
  title: string
  closeLabel?: string
  /** What can be done with it, before the close button. */
  actions?: ReactNode
  onClose: () => void
  children: ReactNode
}) {
  return (
    <Modal className="dialog" aria-label={title} onClose={onClose}>
      <header>
        <h2 className="name">{title}</h2>
        {actions}
        <Button look="quiet" size="icon" aria-label={closeLabel} onClick={onClose}>
          ✕
        </Button>
      </header>
      <div className="dialog-body">{children}</div>
    </Modal>
  )
}
