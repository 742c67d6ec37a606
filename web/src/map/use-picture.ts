import { useCallback, useMemo, useState } from 'react'
import type { Size } from './viewport.ts'

export interface Picture {
  /** "none" for a blank mat, and for a picture that can't be shown. */
  state: 'none' | 'waiting' | 'shown'
  size: Size | null
  /** Told by the picture's own element; null when it failed. */
  loaded(url: string, image: HTMLImageElement | null): void
}

/** What is known of the map's picture: its size decides how high the grid's squares are. */
export function usePicture(url: string | undefined): Picture {
  const [last, setLast] = useState<{ url: string; size: Size | null } | null>(null)
  const loaded = useCallback((of: string, image: HTMLImageElement | null) => {
    setLast({ url: of, size: image && { w: image.naturalWidth, h: image.naturalHeight } })
  }, [])
  return useMemo(() => {
    const known = last?.url === url ? last : null
    if (url && !known) return { state: 'waiting', size: null, loaded }
    return { state: known?.size ? 'shown' : 'none', size: known?.size ?? null, loaded }
  }, [url, last, loaded])
}
