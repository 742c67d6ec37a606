import { useCallback } from 'react'
import { type Milliseconds, refused } from '../../../protocol/index.ts'
import { useNotice } from './use-notice.ts'

const USUALLY: Milliseconds = 4000

/**
 * Says for a moment why the table refused something, or else what is worth saying of it. Answers whether it was done.
 */
export type Say = (answer: object | Promise<object>, done?: string) => Promise<boolean>

export function useNote(lasts = USUALLY): { note: string; say: Say } {
  const [note, tell] = useNotice(lasts)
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
