import { useCallback, useSyncExternalStore } from 'react'

/** Up to this width one region shows at a time, with a bar at the bottom. */
export const NARROW = '(max-width: 820px)'
/** From this width a panel stands beside the map. */
export const WIDE = '(min-width: 1180px)'

/** The main way to point is a finger. */
export const TOUCH = '(pointer: coarse)'

export function useMedia(query: string): boolean {
  const watch = useCallback(
    (changed: () => void) => {
      const media = matchMedia(query)
      media.addEventListener('change', changed)
      return () => media.removeEventListener('change', changed)
    },
    [query],
  )
  return useSyncExternalStore(watch, () => matchMedia(query).matches)
}
