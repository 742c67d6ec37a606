import { useCallback, useState } from 'react'
import { refused } from '../../../protocol/index.ts'
import { useNotice } from '../ui/use-notice.ts'

const DONE_SHOWN_FOR_MS = 2500

/** Takes an answer of the table, and what to say when it is no refusal. Answers whether it was none. */
export type Report = (answer: object | Promise<object>, done?: string) => Promise<boolean>

/** What became of the last request: why the table refused it, until the next one, or for a moment that it is done. */
export function useReport(): { problem: string; done: string; report: Report } {
  const [problem, setProblem] = useState('')
  const [done, say] = useNotice(DONE_SHOWN_FOR_MS)
  const report = useCallback<Report>(
    async (answered, success = '') => {
      const answer = await answered
      const refusal = refused(answer) ? answer.error : ''
      setProblem(refusal)
      say(refusal ? '' : success)
      return refusal === ''
    },
    [say],
  )
  return { problem, done, report }
}
