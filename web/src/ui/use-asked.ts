import { useCallback, useState } from 'react'
import { refused } from '../../../protocol/index.ts'
import type { ServiceRefusal } from '../../../protocol/service.ts'
import { press } from './in-motion.ts'
import { useAtClose } from './use-at-close.ts'
import { useBusy } from './use-busy.ts'

/** One request at a time: whether it is under way, and why the last one was refused. */
export function useAsked() {
  const [busy, during] = useBusy()
  const [refusal, setRefusal] = useState<ServiceRefusal | null>(null)
  useAtClose(() => setRefusal(null))
  /** Keeps what was answered to something that nobody waits for. */
  const heard = useCallback((answer: object) => {
    setRefusal(refused(answer) ? answer : null)
  }, [])
  /** Takes the function that sends the request, not its answer, so that `press` sees what goes out. */
  const ask = useCallback(
    async <T extends object>(request: () => Promise<T>): Promise<T> => {
      setRefusal(null)
      const { done, end } = press(request)
      // An answer that is overdue still comes.
      if (end) during(end)
      const answer = await done
      heard(answer)
      return answer
    },
    [during, heard],
  )
  return { busy, refusal, problem: refusal?.error ?? '', ask, heard }
}
