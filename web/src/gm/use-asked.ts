import { useCallback, useState } from 'react'
import { refused } from '../../../protocol/index.ts'

/** One request at a time, and what the table had against the last one. */
export function useAsked() {
  const [busy, setBusy] = useState(false)
  const [problem, setProblem] = useState('')
  /** Keeps what was answered to something that nobody waits for. */
  const heard = useCallback((answer: object) => {
    setProblem(refused(answer) ? answer.error : '')
  }, [])
  async function ask<T extends object>(asked: Promise<T>): Promise<T> {
    setBusy(true)
    const answer = await asked
    setBusy(false)
    heard(answer)
    return answer
  }
  return { busy, problem, ask, heard }
}
