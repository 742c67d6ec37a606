import { type RefObject, useLayoutEffect } from 'react'

/** Who opens a panel by keyboard goes on inside it, and is back at the opener when it closes. */
export function useKeyboardFocus(panel: RefObject<HTMLElement | null>, always = false): void {
  useLayoutEffect(() => {
    const element = panel.current
    const opener = document.querySelector<HTMLElement>('button:focus-visible')
    if (!element || !(opener || always)) return
    element.focus({ preventScroll: true })
    return () => {
      if (element.contains(document.activeElement)) opener?.focus()
    }
  }, [panel, always])
}
