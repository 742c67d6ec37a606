import { useEffect, useState } from 'react'

/** What a GET answers, asked once: undefined until then, null when nobody answers it. */
export function useAnswer(address: string): unknown {
  const [answer, setAnswer] = useState<unknown>()
  useEffect(() => {
    const gone = new AbortController()
    fetch(address, { signal: gone.signal })
      .then((response) => (response.ok ? response.json() : null))
      .then(setAnswer)
      .catch(() => {
        if (!gone.signal.aborted) setAnswer(null)
      })
    return () => gone.abort()
  }, [address])
  return answer
}
