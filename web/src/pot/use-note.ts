import { useCallback } from 'react'
import { refused } from '../../../protocol/index.ts'
import { useNotice } from '../ui/use-notice.ts'

const SHOWN_FOR_MS = 4000

/** Says for a moment why the table refused something, or else what is worth saying of it. Answers whether it was done. */
export type Say = (answer: object | Promise<object>, done?: string) => Promise<boolean>

export function useNote(): { note: string; say: Say } {
  const [note, tell] = useNotice(SHOWN_FOR_MS)
  const say = useCallback<Say>(
    async (asked, done = '') => {
      const answer = await asked
      tell(refused(answer) ? answer.error : done)
      return !refused(answer)
    },
    [tell],
  )
  return { note, say }
}
