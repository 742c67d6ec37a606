import { useCallback, useEffect, useState } from 'react'
import { refused } from '../../../protocol/index.ts'

const SHOWN_FOR_MS = 4000

/** Says for a moment why the table refused something, or else what is worth saying of it. */
export type Say = (answer: object | Promise<object>, done?: string) => void

export function useNote(): { note: string; say: Say } {
  const [said, setSaid] = useState({ text: '' })
  useEffect(() => {
    if (!said.text) return
    const timer = setTimeout(() => setSaid({ text: '' }), SHOWN_FOR_MS)
    return () => clearTimeout(timer)
  }, [said])
  const say = useCallback<Say>(async (asked, done = '') => {
    const answer = await asked
    setSaid({ text: refused(answer) ? answer.error : done })
  }, [])
  return { note: said.text, say }
}
