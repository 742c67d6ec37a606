import type { ReactNode } from 'react'
import { MAX_CHARACTER_NAME } from '../../../engine/terms.ts'
import type { Character } from '../../../engine/types.ts'
import type { SeatId } from '../../../protocol/index.ts'
import { TextBox } from '../sheet/fields/TextBox.tsx'
import type { SheetState, SheetTable } from '../sheet/types.ts'
import { Button } from '../ui/Button.tsx'
import { PortraitPicker } from './PortraitPicker.tsx'
import './SheetHeader.css'

/** Whose sheet it is. The name is typed where it stands. */
export function SheetHeader({
  table,
  character,
  systemName,
  seatId,
  update,
  back,
  children,
}: {
  table: SheetTable
  character: Character
  systemName: string
  seatId: SeatId | undefined
  update: SheetState['update']
  /** Back to everybody's sheets, and whose this is. */
  back: { onBack: () => void; ownerLabel: string | undefined } | null
  /** What can be done with the whole character. */
  children: ReactNode
}) {
  // A preview has nowhere to keep a picture.
  const isAtTable = table.use(({ room }) => room !== null)
  return (
    <div className="sheet-header">
      {back && (
        <p>
          <Button look="link" onClick={back.onBack}>
            ← Party
          </Button>
          {back.ownerLabel && ` · ${back.ownerLabel}`}
        </p>
      )}
      <PortraitPicker
        table={table}
        name={character.name}
        seatId={seatId}
        mine={isAtTable && back === null}
      />
      <div>
        <TextBox
          className="name sheet-name"
          aria-label="Character name"
          maxLength={MAX_CHARACTER_NAME}
          value={character.name}
          onChange={(name) =>
            update((next) => {
              next.name = name
            })
          }
        />
        <p className="sheet-facts">
          <span>{systemName}</span>
          {children}
        </p>
      </div>
    </div>
  )
}
