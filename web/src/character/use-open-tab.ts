import { useState } from 'react'
import type { SeatSheet } from '../../../protocol/index.ts'
import { tabWithTarget, targetValues } from '../sheet/focus-target.ts'
import type { Tab } from '../sheet/options.ts'
import { type FocusTarget, useFocus } from '../sheet/types.ts'

/** The first tab of each game system, then what the player chooses or a link in the chat leads to. */
export function useOpenTab(
  packId: string | undefined,
  tabs: Tab[],
  sheet: SeatSheet | null,
  isOwn: boolean,
): [number, (place: number) => void] {
  const { focus } = useFocus()
  const [followed, setFollowed] = useState<FocusTarget | null>(null)
  const [chosen, setChosen] = useState({ packId, place: 0 })
  const place = chosen.packId === packId ? chosen.place : 0
  // A system that was loaded anew may have lost tabs.
  const open = Math.max(0, Math.min(place, tabs.length - 1))
  const setOpen = (next: number) => setChosen({ packId, place: next })
  // Not in an effect: the sections of the tab that is left would follow the link first.
  if (isOwn && focus && focus !== followed && packId !== undefined && sheet) {
    setFollowed(focus)
    setOpen(tabWithTarget(tabs, open, focus, targetValues(sheet, focus)))
  }
  return [open, setOpen]
}
