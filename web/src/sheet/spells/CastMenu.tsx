import { useLayoutEffect, useRef } from 'react'
import type { Slots } from './slots.ts'
import './CastMenu.css'

/** In pixels. */
const GAP = 4

/** Asks for the level to cast a spell at, beside the button that was pressed. */
export function CastMenu({
  spell,
  level,
  choices,
  under,
  onCast,
  onClose,
}: {
  spell: string
  level: number
  choices: readonly Slots[]
  under: Element
  onCast: (slot: Slots) => void
  onClose: () => void
}) {
  const menu = useRef<HTMLDialogElement>(null)
  useLayoutEffect(() => {
    const element = menu.current
    element?.showModal()
    if (element) putBeside(element, under)
    return () => element?.close()
  }, [under])
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: Escape closes it, which the browser does itself
    <dialog
      ref={menu}
      className="cast-menu"
      data-layer
      aria-label={`Cast ${spell} at which level?`}
      onCancel={(event) => {
        event.preventDefault()
        onClose()
      }}
      onClick={(event) => {
        if (event.target === event.currentTarget) onClose()
      }}
    >
      <p className="label">Cast at which level?</p>
      {choices.map((slot) => (
        <button
          key={`${slot.pact}${slot.level}`}
          type="button"
          disabled={slot.left <= 0}
          onClick={() => onCast(slot)}
        >
          <span>
            {slot.pact ? `Pact slot (level ${slot.level})` : `Level ${slot.level}`}
            {slot.level > level && ' · upcast'}
          </span>
          <b>
            {slot.left}/{slot.max}
          </b>
        </button>
      ))}
    </dialog>
  )
}

/** Under the button, or above it where there is no room. */
function putBeside(menu: HTMLElement, button: Element): void {
  const { left, top, bottom } = button.getBoundingClientRect()
  const { width, height } = menu.getBoundingClientRect()
  const fits = bottom + GAP + height <= innerHeight
  menu.style.left = `${Math.max(GAP, Math.min(left, innerWidth - width - GAP))}px`
  menu.style.top = `${Math.max(GAP, fits ? bottom + GAP : top - GAP - height)}px`
}
