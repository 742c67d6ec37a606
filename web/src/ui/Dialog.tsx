import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { Button } from './Button.tsx'
import './Dialog.css'

/**
 * Holds the focus while it is open and gives it back; Escape and a click beside it close it. Every dialog, panel
 * and backdrop carries `data-layer`, by which the Enter key knows to leave the chat box alone.
 */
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
  const dialog = useRef<HTMLDialogElement>(null)
  // It has to be closed before it leaves the page, or the focus isn't given back.
  useLayoutEffect(() => {
    const element = dialog.current
    element?.showModal()
    return () => element?.close()
  }, [])
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: Escape closes it, which the browser does itself
    <dialog
      ref={dialog}
      className="dialog"
      data-layer
      aria-label={title}
      onCancel={(event) => {
        event.preventDefault()
        onClose()
      }}
      onClick={(event) => {
        if (event.target === event.currentTarget) onClose()
      }}
    >
      <header>
        <h2 className="name">{title}</h2>
        {actions}
        <Button look="quiet" size="icon" aria-label={closeLabel} onClick={onClose}>
          ✕
        </Button>
      </header>
      <div className="dialog-body">{children}</div>
    </dialog>
  )
}
