import type { FocusEvent } from 'react'

/**
 * For a box that gets the focus: what is typed takes the place of what it holds. Whoever draws over a part of it means
 * that part.
 */
export function selectAll({ target }: FocusEvent<HTMLInputElement>): void {
  // Under a mouse, it is the click that selects. What was selected before would keep it from that.
  if (target.matches(':hover')) getSelection()?.removeAllRanges()
  else target.select()
  target.onclick = () => {
    if (target.selectionStart === target.selectionEnd) target.select()
  }
  // Whoever then draws over it would carry the number into the next box.
  target.ondragstart = () => false
}
