import type { KeyboardEvent } from 'react'
import { ThemeToggle } from '../settings/ThemeToggle.tsx'
import { Button } from '../ui/Button.tsx'
import { Modal } from '../ui/Modal.tsx'
import './MoreMenu.css'

export interface MenuItem {
  words: string
  act: () => void
}

/** What the bottom bar has no room for. */
export function MoreMenu({
  items,
  onLeave,
  onClose,
}: {
  items: readonly MenuItem[]
  onLeave: () => void
  onClose: () => void
}) {
  return (
    <Modal className="more-menu" aria-label="More" onClose={onClose}>
      <div role="menu" aria-label="More" onKeyDown={step}>
        {items.map(({ words, act }) => (
          <button
            key={words}
            type="button"
            role="menuitem"
            onClick={() => {
              onClose()
              act()
            }}
          >
            {words}
          </button>
        ))}
      </div>
      <footer>
        <ThemeToggle />
        <Button look="quiet" onClick={onLeave}>
          Leave
        </Button>
      </footer>
    </Modal>
  )
}

function step(event: KeyboardEvent<HTMLElement>): void {
  const { key, currentTarget: menu } = event
  const item = document.activeElement
  let next: Element | null | undefined
  if (key === 'ArrowDown') next = item?.nextElementSibling ?? menu.firstElementChild
  if (key === 'ArrowUp') next = item?.previousElementSibling ?? menu.lastElementChild
  if (!(next instanceof HTMLElement)) return
  event.preventDefault()
  next.focus()
}
