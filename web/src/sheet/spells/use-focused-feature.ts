import { useEffect } from 'react'
import type { SheetFeature } from '../../../../engine/types.ts'
import { useFocus } from '../types.ts'

/** The feature has to be open before its middle is known. */
const SCROLL_AFTER_MS = 50

export const featureId = (set: string, key: string) => `feat-${set}-${key}`

/** Opens the feature that a link in the chat leads to and brings it into view. */
export function useFocusedFeature(
  set: string | undefined,
  shown: readonly SheetFeature[],
  open: (key: string) => void,
): void {
  const { focus, clearFocus } = useFocus()
  useEffect(() => {
    if (focus?.kind !== 'feature' || focus.set !== set) return
    // Another section of the same set may be the one that shows it.
    if (!shown.some(({ key }) => key === focus.key)) return
    open(focus.key)
    clearFocus()
    const still = matchMedia('(prefers-reduced-motion: reduce)').matches
    setTimeout(() => {
      document
        .getElementById(featureId(focus.set, focus.key))
        ?.scrollIntoView({ block: 'center', behavior: still ? 'instant' : 'smooth' })
    }, SCROLL_AFTER_MS)
  }, [focus, clearFocus, set, shown, open])
}
