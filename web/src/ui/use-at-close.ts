import { useEffect } from 'react'

/** Ends what is only said or typed for now, such as an error. The rest of a closed panel may wait to be opened again. */
export function useAtClose(end: () => void): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is the same end each time
  useEffect(() => end, [])
}
