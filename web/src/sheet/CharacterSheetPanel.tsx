// One character of the table's game system: a frame around the sections that its pack lays out. Every number comes
// from the server's sheet, and every roll is the server's.
import { useState } from 'react'
import type { RollTarget, SeatId } from '../../../protocol/index.ts'
import type { CharacterActions, TableHandle } from '../table/handle.ts'
import { SidePanel } from '../ui/SidePanel.tsx'
import { renderSection } from './sectionRegistry.tsx'
import type { SheetContext, SheetState } from './types.ts'

export interface CharacterSheetPanelProps {
  table: TableHandle
  sheetState: SheetState
  onClose: () => void
  /** In place of a roll of the own seat. */
  onRoll?: (target: RollTarget, mode: null, riders: string[]) => void
  /** In place of a deed of the own character. */
  onAction?: <A extends keyof CharacterActions>(
    action: A,
    payload: CharacterActions[A],
  ) => Promise<Record<string, unknown>>
  /** Only where somebody else's sheet is shown. */
  onBack?: () => void
  ownerLabel?: string
  ownerId?: SeatId
}

export function CharacterSheetPanel({
  table,
  sheetState,
  onClose,
  onRoll,
  onAction,
}: CharacterSheetPanelProps) {
  const [open, setOpen] = useState(0)
  const { pack, character, sheet, error, update } = sheetState
  if (!pack || !character || !sheet) {
    return (
      <SidePanel
        label="Character sheet"
        head={<h2 className="name">Character</h2>}
        closeLabel="Close character sheet"
        onClose={onClose}
      >
        <p>{error || 'Opening your character…'}</p>
      </SidePanel>
    )
  }
  const context: SheetContext = {
    pack,
    character,
    sheet,
    update,
    roll: (target) => (onRoll ? onRoll(target, null, []) : table.rollCharacter(target)),
    act: onAction ?? ((action, payload) => table.characterAction(action, payload)),
    riders: { active: [], toggle() {} },
  }
  const tabs = pack.sheet?.tabs ?? []
  return (
    <SidePanel
      label="Character sheet"
      head={
        <input
          className="input"
          aria-label="Character name"
          maxLength={80}
          value={character.name}
          onChange={({ target }) =>
            update((next) => {
              next.name = target.value
            })
          }
        />
      }
      closeLabel="Close character sheet"
      onClose={onClose}
      tabs={
        <div role="tablist">
          {tabs.map((tab, place) => (
            <button
              key={tab.key}
              type="button"
              role="tab"
              aria-selected={place === open}
              onClick={() => setOpen(place)}
            >
              {tab.name}
            </button>
          ))}
        </div>
      }
    >
      {error && <p role="alert">{error}</p>}
      {tabs[open]?.sections?.map((section, place) => (
        <div key={`${open}/${String(place)}`}>{renderSection({ ...context, section })}</div>
      ))}
    </SidePanel>
  )
}
