import type { SeatId } from '../../../protocol/index.ts'
import { CharacterSheetPanel } from '../character/CharacterSheetPanel.tsx'
import type { PackFile } from '../sheet/pack-file.ts'
import type { TableHandle } from '../table/handle.ts'
import { Button } from '../ui/Button.tsx'
import { SidePanel } from '../ui/SidePanel.tsx'
import { useGmCharacterEdit } from './use-gm-character-edit.ts'

/** One player's whole sheet. What the GM rolls and changes here is the player's. */
export function PlayerSheetView({
  table,
  pack,
  seatId,
  onBack,
  onClose,
}: {
  table: TableHandle
  pack: PackFile
  seatId: SeatId
  onBack: () => void
  onClose: () => void
}) {
  const { entry, ...edit } = useGmCharacterEdit(table, seatId, pack)
  if (!entry?.character) {
    return (
      <SidePanel
        label="Party sheets"
        head={
          <Button look="link" onClick={onBack}>
            ← Party
          </Button>
        }
        closeLabel="Close party view"
        onClose={onClose}
      >
        <p className="hint">That character isn’t at the table any more.</p>
      </SidePanel>
    )
  }
  return (
    <CharacterSheetPanel
      table={table}
      sheetState={edit}
      ownerLabel={`${entry.player}’s character`}
      ownerId={seatId}
      onBack={onBack}
      onClose={onClose}
      onRoll={(target, mode, riders) => table.rollCharacterFor(seatId, target, mode, false, riders)}
      onAction={(action, payload) => table.characterAction(action, payload, seatId)}
    />
  )
}
