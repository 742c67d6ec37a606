import { useLayoutEffect, useMemo, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { createStore } from 'zustand/vanilla'
import type { PackFile } from '../sheet/pack-file.ts'
import type { SheetState } from '../sheet/types.ts'
import type { Draft, DraftState } from './draft.ts'
import { sheetInWordsOf } from './with-labels.ts'

/** A draft that hears of what others do with its character, until it is stopped. */
export interface Followed extends Draft {
  stop(): void
}

const NOTHING_YET = createStore<DraftState>(() => ({ character: null, sheet: null, error: '' }))
const ignore = () => {}

/** `follow` makes the draft anew whenever it is another function, and is handed the newest rules. */
export function useFollowed(
  pack: PackFile | null,
  follow: (rules: () => PackFile | null) => Followed | null,
): Omit<SheetState, 'pack'> {
  const [draft, setDraft] = useState<Followed | null>(null)
  const rules = useRef(pack)
  // Before anything is drawn, or what is known already would be missing in the first picture.
  useLayoutEffect(() => {
    rules.current = pack
  }, [pack])
  useLayoutEffect(() => {
    const followed = follow(() => rules.current)
    if (!followed) return
    setDraft(followed)
    // A page that is closed or loaded anew unmounts nothing.
    window.addEventListener('pagehide', followed.flush)
    return () => {
      window.removeEventListener('pagehide', followed.flush)
      followed.stop()
      setDraft(null)
    }
  }, [follow])
  const { sheet: given, ...state } = useStore(draft?.state ?? NOTHING_YET)
  const sheet = useMemo(() => given && pack && sheetInWordsOf(pack, given), [given, pack])
  return { ...state, sheet, update: draft?.update ?? ignore, replace: draft?.replace ?? ignore }
}
