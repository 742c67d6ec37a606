import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { Modal } from './Modal.tsx'
import './Popover.css'

/** In pixels. */
const GAP = 4

/** A small dialog beside the button that opened it. */
export function Popover({
  label,
  beside,
  onClose,
  children,
}: {
  label: string
  beside: Element
  onClose: () => void
  children: ReactNode
}) {
  const content = useRef<HTMLDivElement>(null)
  // The dialog is open by now, and has its size.
  useLayoutEffect(() => {
    const dialog = content.current?.closest('dialog')
    if (dialog) place(dialog, beside)
  }, [beside])
  return (
    <Modal className="popover" aria-label={label} onClose={onClose}>
      <div ref={content}>{children}</div>
    </Modal>
  )
}

/** Under the button, or above it where there is no room. */
function place(dialog: HTMLElement, button: Element): void {
  const { left, top, bottom } = button.getBoundingClientRect()
  const { width, height } = dialog.getBoundingClientRect()
  const fits = bottom + GAP + height <= innerHeight
  dialog.style.left = `${Math.max(GAP, Math.min(left, innerWidth - width - GAP))}px`
  dialog.style.top = `${Math.max(GAP, fits ? bottom + GAP : top - GAP - height)}px`
}
