import { useEffect, useState } from 'react'

/** What a GET answers, asked once; null until then, and when nobody answers. */
export function useAnswer(address: string): unknown {
  const [answer, setAnswer] = useState<unknown>(null)
  useEffect(() => {
    const gone = new AbortController()
    fetch(address, { signal: gone.signal })
      .then((response) => (response.ok ? response.json() : null))
      .then(setAnswer)
      .catch(() => {})
    return () => gone.abort()
  }, [address])
  return answer
}
