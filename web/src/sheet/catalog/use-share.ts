import { useState } from 'react'
import { refused } from '../../../../protocol/index.ts'
import { useAtClose } from '../../ui/use-at-close.ts'

export interface Sharing {
  state: 'not yet' | 'waiting' | 'done'
  /** Why it wasn't shared. */
  error: string
}

const NOT_YET: Sharing = { state: 'not yet', error: '' }

/** Shares things into the chat, and knows what became of the last one. */
export function useShare() {
  const [last, setLast] = useState({ key: '', ...NOT_YET })
  useAtClose(() => setLast({ key: '', ...NOT_YET }))
  return {
    of: (key: string): Sharing => (last.key === key ? last : NOT_YET),
    async share(key: string, send: () => Promise<unknown>) {
      setLast({ key, state: 'waiting', error: '' })
      const answer = await send()
      setLast(
        refused(answer)
          ? { key, state: 'not yet', error: answer.error }
          : { key, state: 'done', error: '' },
      )
    },
  }
}
