import { useState } from 'react'
import { refused } from '../../../protocol/index.ts'

/** One request at a time, and what the table had against the last one. */
export function useAsked() {
  const [busy, setBusy] = useState(false)
  const [problem, setProblem] = useState('')
  async function ask<T extends object>(asked: Promise<T>): Promise<T> {
    setBusy(true)
    const answer = await asked
    setBusy(false)
    setProblem(refused(answer) ? answer.error : '')
    return answer
  }
  return { busy, problem, ask }
}
