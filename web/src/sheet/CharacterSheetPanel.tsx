// One character of the table's game system: a frame around the sections that its pack lays out. Every number comes
// from the server's sheet, and every roll is the server's.
import { useId, useMemo } from 'react'
import type { RollTarget, SeatId } from '../../../protocol/index.ts'
import { MyConditions } from '../conditions/MyConditions.tsx'
import type { TableHandle } from '../table/handle.ts'
import { PanelTitle } from '../ui/PanelTitle.tsx'
import { SidePanel } from '../ui/SidePanel.tsx'
import { LastRollToast } from './LastRollToast.tsx'
import { tabsOf, textOption } from './options.ts'
import { SheetHeader } from './SheetHeader.tsx'
import { SheetTabs } from './SheetTabs.tsx'
import { ShortRestBanner } from './ShortRestBanner.tsx'
import { renderSection } from './section-registry.tsx'
import type { SheetContext, SheetState } from './types.ts'
import { useOpenTab } from './use-open-tab.ts'
import { useRiders } from './use-riders.ts'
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
  const tabs = useMemo(() => tabsOf(pack), [pack])
  const [open, setOpen] = useOpenTab(pack?.id, tabs, sheet, onBack === undefined)
  const tabId = useId()
  const { riders, roll } = useRiders(table, pack, sheet, (target, sent) =>
    onRoll ? onRoll(target, null, sent) : table.rollCharacter(target, null, false, sent),
  )
  const frame = { label: 'Character sheet', closeLabel: 'Close character sheet', onClose }
  if (!pack || !character || !sheet) {
    return (
      <SidePanel {...frame} head={<PanelTitle title="Character" />}>
        <p className="hint" role="status">
          {error || 'Opening your character…'}
        </p>
      </SidePanel>
    )
  }

  const act: SheetContext['act'] =
    onAction ?? ((action, payload) => table.characterAction(action, payload))
  const context: SheetContext = { pack, character, sheet, update, roll, riders, act }
  const attribution = textOption(pack.attribution)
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
      tabs={
        <>
          {/* The place of the level-up dialog. */}
          {resting && onAction && <ShortRestBanner pack={pack} sheet={sheet} act={act} />}
          {/* The place of the invitation to the character builder. */}
          <SheetTabs tabs={tabs} open={open} panel={tabId} onOpen={setOpen} />
        </>
      }
      tab={open}
      foot={<LastRollToast table={table} between="Your next roll shows here." />}
    >
      <div className="sheet">
        {error && (
          <p className="sheet-error" role="alert">
            {error}
          </p>
        )}
        <div id={tabId} className="sheet-tab" role="tabpanel" aria-label={tabs[open]?.name}>
          {tabs[open]?.sections.map((section, place) => (
            <div key={`${open}/${String(place)}`} className="sheet-section">
              {renderSection({ ...context, section })}
            </div>
          ))}
        </div>
        {open === 0 && !onBack && <MyConditions table={table} pack={pack} />}
        {attribution && <p className="sheet-attribution">{attribution}</p>}
      </div>
    </SidePanel>
  )
}
