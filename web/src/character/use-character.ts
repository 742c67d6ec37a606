// The own character and its game system, as everything beside the map reads them.
import { useCallback } from 'react'
import type { PackFile } from '../sheet/pack-file.ts'
import type { SheetState } from '../sheet/types.ts'
import type { TableHandle } from '../table/handle.ts'
import { followOwnCharacter } from './own-character.ts'
import { useFollowed } from './use-followed.ts'
import { usePack } from './use-pack.ts'

export interface OwnCharacter extends SheetState {
  systemId: string | null
  /** The game system by its own words, before the table's renames. */
  basePack: PackFile | null
}

export function useCharacter(table: TableHandle): OwnCharacter {
  const systemId = table.use(({ room }) => room?.systemId ?? null)
  const tableId = table.use(({ roomId }) => roomId)
  const seatId = table.use(({ me }) => me?.id)
  const { basePack, pack, error: packError } = usePack(table, systemId)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another table or seat has another character
  const follow = useCallback(
    (rules: () => PackFile | null) =>
      systemId === null ? null : followOwnCharacter(table, systemId, rules),
    [table, tableId, seatId, systemId],
  )
  const own = useFollowed(pack, follow)
  return { ...own, systemId, basePack, pack, error: packError || own.error }
}
