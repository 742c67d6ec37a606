import { useCallback, useState } from 'react'

/** Whether something is under way, and what to hand it to until it is done or has failed. */
export function useBusy(): [boolean, <T>(work: Promise<T>) => Promise<T>] {
  const [busy, setBusy] = useState(false)
  const during = useCallback(<T>(work: Promise<T>) => {
    setBusy(true)
    return work.finally(() => setBusy(false))
  }, [])
  return [busy, during]
}
