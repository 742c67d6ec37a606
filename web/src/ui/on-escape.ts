import type { KeyboardEvent } from 'react'

/** For a dialog that lies in the page and leaves the rest of it in reach: browsers close only the others. */
export const onEscape = (close: () => void) => (event: KeyboardEvent) => {
  if (event.key === 'Escape') close()
}
