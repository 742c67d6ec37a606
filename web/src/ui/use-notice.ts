import { useCallback, useEffect, useState } from 'react'
import type { Milliseconds } from '../../../protocol/index.ts'
import { useAtClose } from './use-at-close.ts'

/** A sentence that goes by itself. A later one has its own time. */
export function useNotice(lasts: Milliseconds): [string, (sentence: string) => void] {
  const [notice, setNotice] = useState<{ sentence: string } | null>(null)
  useAtClose(() => setNotice(null))
  useEffect(() => {
    if (!notice) return
    const timer = setTimeout(() => setNotice(null), lasts)
    return () => clearTimeout(timer)
  }, [notice, lasts])
  const say = useCallback((sentence: string) => setNotice({ sentence }), [])
  return [notice?.sentence ?? '', say]
}
