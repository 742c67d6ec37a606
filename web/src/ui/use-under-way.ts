import { useCallback, useRef, useState } from 'react'
import { press } from './in-motion.ts'
import { useLasting } from './use-lasting.ts'

/**
 * Whether what was pressed last is still on its way, and what to hand the next press to: it does nothing until then.
 * An answer that is overdue is still waited for.
 */
export function useUnderWay(): [boolean, (act: () => unknown) => void] {
  const [underWay, setUnderWay] = useState(false)
  const busy = useRef(false)
  const attempt = useCallback((act: () => unknown) => {
    if (busy.current) return
    const { end } = press(act)
    if (!end) return
    const goOn = (isBusy: boolean) => {
      busy.current = isBusy
      setUnderWay(isBusy)
    }
    goOn(true)
    end.then(() => goOn(false))
  }, [])
  return [useLasting(underWay), attempt]
}
