import type { MouseEvent } from 'react'

/**
 * For a pressed box: what is typed takes the place of what it holds, as after the Tab key. Whoever draws over a part of
 * it means that part.
 */
export function selectAll({ currentTarget }: MouseEvent<HTMLInputElement>): void {
  const { selectionStart, selectionEnd } = currentTarget
  if (selectionStart === selectionEnd) currentTarget.select()
  // Whoever then draws over it would carry the number into the next box.
  currentTarget.ondragstart = () => false
}
