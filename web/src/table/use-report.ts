import { useCallback, useState } from 'react'
import { refused } from '../../../protocol/index.ts'
import { useAtClose } from '../ui/use-at-close.ts'
import { useNotice } from '../ui/use-notice.ts'
import { wasHeard } from './errands.ts'
import type { TableHandle } from './handle.ts'

const DONE_SHOWN_FOR_MS = 2500

/** Takes an answer of the table, and what to say when it is no refusal. Answers whether it was none. */
export type Report = (answer: object | Promise<object>, done?: string) => Promise<boolean>

/** What became of the last request: for a moment that it is done, or why not, until the next one or the next join. */
export function useReport({ use, state }: Pick<TableHandle, 'use' | 'state'>): {
  problem: string
  done: string
  report: Report
} {
  const session = use((now) => now.session)
  const [last, setLast] = useState({ refusal: '', session })
  useAtClose(() => setLast({ refusal: '', session }))
  const [done, say] = useNotice(DONE_SHOWN_FOR_MS)
  const report = useCallback<Report>(
    async (answered, success = '') => {
      // It is written anew, or whoever listens would hear the same refusal only once.
      setLast((now) => (now.refusal ? { ...now, refusal: '' } : now))
      const answer = await answered
      const refusal = refused(answer) ? answer.error : ''
      // What came of a press that the table heard stands before everybody's eyes by now.
      const inPassing = !refused(answer) || wasHeard(answer)
      setLast({ refusal: inPassing ? '' : refusal, session: state().session })
      say(inPassing ? refusal || success : '')
      return refusal === ''
    },
    [say, state],
  )
  return { problem: last.session === session ? last.refusal : '', done, report }
}
