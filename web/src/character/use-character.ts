// The own character and its game system, as everything beside the map reads them.
import { useEffect, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { createStore } from 'zustand/vanilla'
import type { PackFile } from '../sheet/pack-file.ts'
import type { SheetState } from '../sheet/types.ts'
import type { TableHandle } from '../table/handle.ts'
import type { DraftState } from './draft.ts'
import { followOwnCharacter, type OwnDraft } from './own-character.ts'
import { usePack } from './use-pack.ts'

export interface OwnCharacter extends SheetState {
  systemId: string | null
  /** The game system by its own words, before the table's renames. */
  basePack: PackFile | null
}

const NOTHING_YET = createStore<DraftState>(() => ({ character: null, sheet: null, error: '' }))
const ignore = () => {}

export function useCharacter(table: TableHandle): OwnCharacter {
  const systemId = table.use(({ room }) => room?.systemId ?? null)
  const tableId = table.use(({ roomId }) => roomId)
  const { basePack, pack, error: packError } = usePack(table, systemId)
  const [draft, setDraft] = useState<OwnDraft | null>(null)
  const rules = useRef(basePack)
  useEffect(() => {
    rules.current = basePack
  }, [basePack])

  // biome-ignore lint/correctness/useExhaustiveDependencies: another table has another character
  useEffect(() => {
    if (systemId === null) return
    const followed = followOwnCharacter(table, systemId, () => rules.current)
    setDraft(followed)
    // A page that is closed or loaded anew unmounts nothing.
    window.addEventListener('pagehide', followed.flush)
    return () => {
      window.removeEventListener('pagehide', followed.flush)
      followed.stop()
      setDraft(null)
    }
  }, [table, tableId, systemId])

  const { character, sheet, error } = useStore(draft?.state ?? NOTHING_YET)
  return {
    systemId,
    basePack,
    pack,
    character,
    sheet,
    error: packError || error,
    update: draft?.update ?? ignore,
    replace: draft?.replace ?? ignore,
  }
}
