import { useEffect, useState } from 'react'
import type { SeatSheet } from '../../../protocol/index.ts'
import { tabWithTarget, targetValues } from './focusTarget.ts'
import type { Tab } from './options.ts'
import { useFocus } from './types.ts'

/** The first tab of each game system, then what the player chooses or a link in the chat leads to. */
export function useOpenTab(
  packId: string | undefined,
  tabs: Tab[],
  sheet: SeatSheet | null,
  isOwn: boolean,
): [number, (place: number) => void] {
  const { focus } = useFocus()
  const [chosen, setChosen] = useState({ packId, place: 0 })
  const place = chosen.packId === packId ? chosen.place : 0
  // A system that was loaded anew may have lost tabs.
  const open = Math.max(0, Math.min(place, tabs.length - 1))
  const setOpen = (next: number) => setChosen({ packId, place: next })
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a new link turns the sheet
  useEffect(() => {
    if (!isOwn || !focus || packId === undefined) return
    setOpen(tabWithTarget(tabs, open, focus, targetValues(sheet, focus)))
  }, [focus, isOwn, packId])
  return [open, setOpen]
}
