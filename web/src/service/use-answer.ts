import { useEffect, useState } from 'react'

/** What a GET answers, asked once: undefined until then, null when nobody answers it. Without an address nobody asks. */
export function useAnswer(address: string | null, send = fetch): unknown {
  const [answer, setAnswer] = useState<unknown>()
  useEffect(() => {
    if (address === null) return
    const gone = new AbortController()
    send(address, { signal: gone.signal })
      .then((response) => (response.ok ? response.json() : null))
      .then(setAnswer)
      .catch(() => {
        if (!gone.signal.aborted) setAnswer(null)
      })
    return () => gone.abort()
  }, [address, send])
  return answer
}
