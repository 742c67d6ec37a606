import { useCallback, useEffect, useState } from 'react'
import { refused } from '../../../protocol/index.ts'

const DONE_SHOWN_FOR_MS = 2500

export interface Said {
  text: string
  /** What the table refused stays until the next answer. */
  refused: boolean
}

/** Shows what became of the last request: why the table refused it, or for a moment that it is done. */
export type Report = (answer: object | Promise<object>, done?: string) => void

export function useReport(): { said: Said | null; report: Report } {
  const [said, setSaid] = useState<Said | null>(null)
  useEffect(() => {
    if (!said || said.refused) return
    const timer = setTimeout(() => setSaid(null), DONE_SHOWN_FOR_MS)
    return () => clearTimeout(timer)
  }, [said])
  const report = useCallback<Report>(async (asked, done = '') => {
    const answer = await asked
    if (refused(answer)) setSaid({ text: answer.error, refused: true })
    else setSaid(done ? { text: done, refused: false } : null)
  }, [])
  return { said, report }
}
