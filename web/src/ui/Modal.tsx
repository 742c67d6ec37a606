import { type ComponentProps, useLayoutEffect, useRef } from 'react'
import { ConnectionLost } from './ConnectionLost.tsx'

/**
 * Holds the focus while it is open and gives it back; Escape and a press beside it close it. Every dialog, panel
 * and backdrop carries `data-layer`, by which the Enter key knows to leave the chat box alone.
 */
export function Modal({
  onClose,
  children,
  ...rest
}: Omit<ComponentProps<'dialog'>, 'onClose'> & { onClose: () => void }) {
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
      {...rest}
      ref={dialog}
      data-layer
      onCancel={(event) => {
        event.preventDefault()
        onClose()
      }}
      // A second Escape closes it whatever is said to the first, and whoever shows it still means it.
      onClose={({ currentTarget }) => {
        if (currentTarget.isConnected) currentTarget.showModal()
      }}
      onClick={(event) => {
        if (event.target === event.currentTarget) onClose()
      }}
    >
      {children}
      <ConnectionLost />
    </dialog>
  )
}
