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
  /** Where the press began. Text that is marked to beyond the edge ends as a click on the backdrop. */
  const pressed = useRef<EventTarget>(null)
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
      onPointerDown={({ target }) => {
        pressed.current = target
      }}
      onClick={({ target, currentTarget, detail }) => {
        // Some open it by a double click.
        const isMeant = target === pressed.current && detail < 2
        if (target === currentTarget && isMeant) onClose()
      }}
    >
      {children}
      <ConnectionLost />
    </dialog>
  )
}
