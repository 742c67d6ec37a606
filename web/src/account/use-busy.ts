import { useState } from 'react'

/** Whether something is under way, and what to hand it to until it is done. */
export function useBusy(): [boolean, <T>(work: Promise<T>) => Promise<T>] {
  const [busy, setBusy] = useState(false)
  return [
    busy,
    async (work) => {
      setBusy(true)
      return work.finally(() => setBusy(false))
    },
  ]
}
