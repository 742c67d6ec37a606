import { type Child, fill } from '../../ground/browser/elements.ts'

/**
 * Puts the children in the place of whatever an element held. Whoever was on something in it with the keyboard is on
 * the same thing again, known by its `data-id`, or else on the first.
 */
export function refill(place: HTMLElement, ...children: Child[]): void {
  const { activeElement } = document
  const held = activeElement instanceof HTMLElement && place.contains(activeElement)
  const id = held ? activeElement.dataset.id : undefined
  fill(place, ...children)
  if (!held) return
  const same = id && place.querySelector<HTMLElement>(`[data-id="${CSS.escape(id)}"]`)
  const next = same || place.querySelector('button')
  next?.focus()
}
