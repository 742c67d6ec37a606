import { useCallback } from 'react'
import type { PartyEntry, SeatId } from '../../../protocol/index.ts'
import { useFollowed } from '../character/use-followed.ts'
import type { PackFile } from '../sheet/pack-file.ts'
import type { SheetState } from '../sheet/types.ts'
import type { TableHandle } from '../table/handle.ts'
import { followPlayer } from './player-edit.ts'

export interface GmCharacterEdit extends SheetState {
  /** Whose character it is; nobody once the seat has left. */
  entry: PartyEntry | undefined
}

/** A player's character, for a GM to read and change as if it were their own. */
export function useGmCharacterEdit(
  table: TableHandle,
  seatId: SeatId,
  pack: PackFile,
): GmCharacterEdit {
  const entry = table.use(({ party }) => party.find((each) => each.seatId === seatId))
  const follow = useCallback(
    (rules: () => PackFile | null) => followPlayer(table, seatId, pack.id, rules),
    [table, seatId, pack.id],
  )
  return { ...useFollowed(pack, follow), entry, pack }
}
