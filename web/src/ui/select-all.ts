import type { FocusEvent } from 'react'

/** For a box that gets the focus: what is typed takes the place of what it holds. */
export function selectAll({ target }: FocusEvent<HTMLInputElement>): void {
  target.select()
  // Safari would put the cursor into it again as the mouse is let go. But the arrows in a box have to hear of that, or
  // they count on and on.
  if (target.type === 'number') return
  target.addEventListener('mouseup', (event) => event.preventDefault(), { once: true })
}
