// Rows are drawn anew whenever something changed. Whoever works with the keyboard stays where they were.

const CONTROLS = 'button, select, a'

/** A control in a row, known by the row's `data-id`. */
interface Place {
  id: string
  control: number
}

export function placeOf(element: Element | null): Place | null {
  const row = element?.closest<HTMLElement>('tr[data-id]')
  if (!element || !row?.dataset.id) return null
  return { id: row.dataset.id, control: [...row.querySelectorAll(CONTROLS)].indexOf(element) }
}

export function focusAt(table: Element, { id, control }: Place): void {
  const row = table.querySelector(`tr[data-id="${CSS.escape(id)}"]`)
  row?.querySelectorAll<HTMLElement>(CONTROLS)[control]?.focus({ preventScroll: true })
}

export function keepFocus(table: Element, draw: () => void): void {
  const place = table.contains(document.activeElement) ? placeOf(document.activeElement) : null
  draw()
  if (place) focusAt(table, place)
}
