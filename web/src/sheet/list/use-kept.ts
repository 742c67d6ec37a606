import { useState } from 'react'
import { keepSame } from '../../table/same.ts'

/** What was just worked out, or the very object from before while it holds the same. */
export function useKept<T>(value: T): T {
  const [before, setBefore] = useState(value)
  const kept = keepSame(before, value)
  if (kept !== before) setBefore(kept)
  return kept
}
