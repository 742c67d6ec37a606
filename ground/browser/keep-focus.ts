// Parts of a page are drawn anew whenever something changed. Whoever works with the keyboard stays where they were.

const CONTROLS = 'button, select, input, textarea, a'

/** A control, known by the `data-id` of what it belongs to, and of what that lies in. */
export type Place = readonly { id: string; control: number }[]

export function placeOf(element: Element | null): Place {
  const place = []
  let owner = element?.closest<HTMLElement>('[data-id]')
  while (element && owner) {
    const controls = [...owner.querySelectorAll(CONTROLS)]
    place.push({ id: owner.dataset.id ?? '', control: controls.indexOf(element) })
    owner = owner.parentElement?.closest<HTMLElement>('[data-id]')
  }
  return place
}

/** Where the control is gone or off, the focus goes to what it belonged to. */
export function focusAt(view: Element, place: Place): void {
  for (const { id, control } of place) {
    const owner = view.querySelector<HTMLElement>(`[data-id="${CSS.escape(id)}"]`)
    if (!owner) continue
    const controls = owner.querySelectorAll<HTMLElement>(CONTROLS)
    const next = controls[control] ?? controls[0]
    next?.focus({ preventScroll: true })
    if (document.activeElement !== next) {
      owner.tabIndex = -1
      owner.focus({ preventScroll: true })
    }
    return
  }
}

export function keepFocus(view: Element, draw: () => void): void {
  const { activeElement } = document
  const focused = view.contains(activeElement) ? activeElement : null
  const place = placeOf(focused)
  draw()
  // A part that stays on the page, such as a half-written reply, has only lost the focus on the way.
  if (focused instanceof HTMLElement && view.contains(focused)) {
    focused.focus({ preventScroll: true })
  } else focusAt(view, place)
}
