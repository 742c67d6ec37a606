import { type Dispatch, type RefObject, type SetStateAction, useEffect, useState } from 'react'
import { type ModerationLists, refused } from '../../../protocol/index.ts'
import type { TableHandle } from '../table/handle.ts'
import { latestOnly } from '../table/latest-only.ts'
import { keepSame } from '../table/same.ts'

const EVERY_MS = 1000

/** Who is kept out or muted, asked anew as the table changes for as long as the panel is in sight. */
export function useModerationLists(
  table: TableHandle,
  panel: RefObject<HTMLElement | null>,
): [ModerationLists, Dispatch<SetStateAction<ModerationLists>>] {
  const [lists, setLists] = useState<ModerationLists>({ banned: [], muted: [], setAside: [] })
  useEffect(() => {
    const ask = latestOnly(async (): Promise<void> => {
      // On a phone it may lie under the map, and waits to be seen.
      if (!panel.current || getComputedStyle(panel.current).visibility === 'hidden') return ask()
      const answer = await table.moderationList()
      if (refused(answer)) return
      const { banned = [], muted = [], setAside = [] } = answer
      setLists((before) => keepSame(before, { banned, muted, setAside }))
    }, EVERY_MS)
    ask()
    const leave = table.subscribe(() => ask())
    return () => {
      leave()
      ask.stop()
    }
  }, [table, panel])
  return [lists, setLists]
}
