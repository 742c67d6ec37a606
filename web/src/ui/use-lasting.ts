import { useEffect, useState } from 'react'

/** In milliseconds. Most answers are there by then, and what flickers tells nobody anything. */
const SHOWN_AFTER = 150

/** Whether something has been going on for long enough to be worth showing. */
export function useLasting(goesOn: boolean): boolean {
  const [lasts, setLasts] = useState(false)
  useEffect(() => {
    if (!goesOn) return
    const timer = setTimeout(setLasts, SHOWN_AFTER, true)
    return () => {
      clearTimeout(timer)
      setLasts(false)
    }
  }, [goesOn])
  return goesOn && lasts
}
