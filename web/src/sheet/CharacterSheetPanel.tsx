// One character of the table's game system: a frame around the sections that its pack lays out. Every number comes
// from the server's sheet, and every roll is the server's.
import { useEffect, useState } from 'react'
import type { RollTarget, SeatId } from '../../../protocol/index.ts'
import type { TableHandle } from '../table/handle.ts'
import { SidePanel } from '../ui/SidePanel.tsx'
import { tabWithTarget } from './focusTarget.ts'
import { LastRollToast } from './LastRollToast.tsx'
import type { PackFile } from './packFile.ts'
import { SheetHeader } from './SheetHeader.tsx'
import { SheetTabs } from './SheetTabs.tsx'
import { ShortRestBanner } from './ShortRestBanner.tsx'
import { renderSection } from './sectionRegistry.tsx'
import { type SheetContext, type SheetState, useFocus } from './types.ts'
import { useRiders } from './useRiders.ts'
import './CharacterSheetPanel.css'

export interface CharacterSheetPanelProps {
  table: TableHandle
  sheetState: SheetState
  onClose: () => void
  /** In place of a roll of the own seat. */
  onRoll?: (target: RollTarget, mode: null, riders: string[]) => void
  /** In place of a deed of the own character. */
  onAction?: SheetContext['act']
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
  onBack,
  ownerLabel,
  ownerId,
}: CharacterSheetPanelProps) {
  const { pack, character, sheet, error, update } = sheetState
  const ownId = table.use(({ me }) => me?.id)
  const resting = table.use(({ room }) => room?.shortRest !== undefined)
  const tabs = pack?.sheet?.tabs ?? []
  const [open, setOpen] = useOpenTab(pack, onBack === undefined)
  const { riders, roll } = useRiders(table, pack, sheet, (target, sent) =>
    onRoll ? onRoll(target, null, sent) : table.rollCharacter(target, null, false, sent),
  )
  const frame = { label: 'Character sheet', closeLabel: 'Close character sheet', onClose }
  if (!pack || !character || !sheet) {
    return (
      <SidePanel {...frame} head={<h2 className="name">Character</h2>}>
        <p className="sheet-hint" role="status">
          {error || 'Opening your character…'}
        </p>
      </SidePanel>
    )
  }

  const act: SheetContext['act'] =
    onAction ?? ((action, payload) => table.characterAction(action, payload))
  const context: SheetContext = { pack, character, sheet, update, roll, riders, act }
  return (
    <SidePanel
      {...frame}
      head={
        <SheetHeader
          table={table}
          character={character}
          systemName={pack.name}
          seatId={onBack ? ownerId : ownId}
          update={update}
          back={onBack ? { onBack, ownerLabel } : null}
        />
      }
      tabs={<SheetTabs tabs={tabs} open={open} onOpen={setOpen} />}
    >
      <div className="sheet">
        {resting && onAction && <ShortRestBanner pack={pack} sheet={sheet} act={act} />}
        {error && (
          <p className="sheet-error" role="alert">
            {error}
          </p>
        )}
        {tabs[open]?.sections?.map((section, place) => (
          <section key={`${open}/${String(place)}`} className="sheet-section">
            {renderSection({ ...context, section })}
          </section>
        ))}
        {pack.attribution && <p className="sheet-attribution">{pack.attribution}</p>}
        <LastRollToast table={table} />
      </div>
    </SidePanel>
  )
}

/** The first tab of each game system, then what the player chooses or a link in the chat leads to. */
function useOpenTab(pack: PackFile | null, own: boolean): [number, (place: number) => void] {
  const { focus } = useFocus()
  const [chosen, setChosen] = useState({ packId: pack?.id, place: 0 })
  const tabs = pack?.sheet?.tabs ?? []
  const place = chosen.packId === pack?.id ? chosen.place : 0
  const open = Math.max(0, Math.min(place, tabs.length - 1))
  const setOpen = (next: number) => setChosen({ packId: pack?.id, place: next })
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a new link turns the sheet
  useEffect(() => {
    if (own && focus) setOpen(tabWithTarget(tabs, open, focus))
  }, [focus, own, pack !== null])
  return [open, setOpen]
}
