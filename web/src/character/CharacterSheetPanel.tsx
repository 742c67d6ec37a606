// One character of the table's game system: a frame around the sections that its pack lays out. Every number comes
// from the server's sheet, and every roll is the server's.
import { useId, useMemo, useRef, useState } from 'react'
import { NEW_CHARACTER_NAME } from '../../../engine/terms.ts'
import type { RollTarget, SeatId } from '../../../protocol/index.ts'
import { isBegun } from '../builder/building.ts'
import { Invitation } from '../builder/Invitation.tsx'
import { MyConditions } from '../conditions/MyConditions.tsx'
import { LastRollToast } from '../sheet/LastRollToast.tsx'
import { asList, tabsOf, textOption } from '../sheet/options.ts'
import { listRollOf } from '../sheet/riders.ts'
import { SheetTabs } from '../sheet/SheetTabs.tsx'
import { ShortRestBanner } from '../sheet/ShortRestBanner.tsx'
import { renderSection } from '../sheet/section-registry.tsx'
import type { SheetContext, SheetState, SheetTable } from '../sheet/types.ts'
import { useRiders } from '../sheet/use-riders.ts'
import { Button } from '../ui/Button.tsx'
import { late, soon } from '../ui/late.tsx'
import { PanelTitle } from '../ui/PanelTitle.tsx'
import { SidePanel } from '../ui/SidePanel.tsx'
import { useAtClose } from '../ui/use-at-close.ts'
import { SheetHeader } from './SheetHeader.tsx'
import { useOpenTab } from './use-open-tab.ts'
import './CharacterSheetPanel.css'

export interface CharacterSheetPanelProps {
  table: SheetTable
  sheetState: SheetState
  /** Not where the sheet is a part of the page. */
  onClose?: () => void
  /** In place of a roll of the own seat. */
  onRoll?: (target: RollTarget, mode: null, riders: string[]) => void
  /** In place of a deed of the own character. */
  onAction?: SheetContext['act']
  /** Only where somebody else's sheet is shown. */
  onBack?: () => void
  ownerLabel?: string
  ownerId?: SeatId
}

const BuilderFlow = late(soon(async () => (await import('../builder/BuilderFlow.tsx')).BuilderFlow))
const LevelUpDialog = late(
  soon(async () => (await import('../level-up/LevelUpDialog.tsx')).LevelUpDialog),
)
const START_OVER =
  'Start over with the character builder? Your class, scores and skills will be replaced; weapons and spells are kept.'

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
  const { pack, character, sheet, error, update, replace } = sheetState
  const ownId = table.use(({ me }) => me?.id)
  const tableId = table.use(({ roomId }) => roomId)
  const isAtTable = table.use(({ room }) => room !== null)
  const resting = table.use(({ room }) => room?.shortRest !== undefined)
  /** The creature of the GM's that whatever is rolled is aimed at. */
  const foe = table.use(
    ({ encounter, targetId }) =>
      encounter.combatants.find(({ id, kind }) => id === targetId && kind === 'monster')?.name,
  )
  const seatId = onBack ? ownerId : ownId
  const isOwnTarget = table.use(({ encounter, targetId }) =>
    encounter.combatants.some((each) => each.id === targetId && each.seatId === seatId),
  )
  const tabs = useMemo(() => tabsOf(pack), [pack])
  const [open, setOpen] = useOpenTab(pack?.id, tabs, sheet, onBack === undefined)
  const tabId = useId()
  /** Whose character is being built, if one is. */
  const [building, setBuilding] = useState<string | null>(null)
  const [wasBuilding, setWasBuilding] = useState(false)
  useAtClose(() => setWasBuilding(false))
  const [levelling, setLevelling] = useState(false)
  const levelButton = useRef<HTMLButtonElement>(null)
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

  const buildingId = [tableId, seatId, pack.id].join('/')
  const stopBuilding = () => {
    setBuilding(null)
    setWasBuilding(true)
  }
  if (building === buildingId) {
    return (
      <BuilderFlow
        id={buildingId}
        pack={pack}
        character={character}
        onRollScores={table.rollAbilityScores}
        onCancel={stopBuilding}
        onFinish={(made) => {
          replace(made)
          setOpen(0)
          stopBuilding()
        }}
        // Opened again, there is the sheet, which somebody may need before they go on building.
        onClose={
          onClose &&
          (() => {
            setBuilding(null)
            onClose()
          })
        }
      />
    )
  }

  const isNew = character.name === NEW_CHARACTER_NAME
  const canBuild = asList(pack.builder?.steps).length > 0
  const { leveling } = sheet
  const act: SheetContext['act'] =
    onAction ?? ((action, payload) => table.characterAction(action, payload))
  const rollIfMeant = (target: RollTarget) => {
    const { attack, damage, heal } = listRollOf(pack, target) ?? {}
    let doubt: string | undefined
    if (foe && heal) {
      doubt = `Heal ${foe}? That’s your target. To heal somebody else, target them first.`
    } else if (isOwnTarget && (attack || damage)) {
      // A tap on the own token is enough for that, and a phone’s sheet covers who the target is.
      doubt = `Attack ${character.name}? That’s your target. To attack somebody else, target them first.`
    }
    if (!doubt || confirm(doubt)) roll(target)
  }
  const context: SheetContext = { pack, character, sheet, update, roll: rollIfMeant, riders, act }
  const attribution = textOption(pack.attribution)
  return (
    <SidePanel
      {...frame}
      takesFocus={wasBuilding}
      keeps
      head={
        <SheetHeader
          table={table}
          character={character}
          systemName={pack.name}
          seatId={seatId}
          update={update}
          back={onBack ? { onBack, ownerLabel } : null}
        >
          {leveling && !isNew && leveling.level < leveling.max && (
            <Button
              ref={levelButton}
              look="link"
              aria-expanded={levelling}
              onPointerEnter={LevelUpDialog.prepare}
              onClick={() => setLevelling(!levelling)}
            >
              Level Up
            </Button>
          )}
          {canBuild && !isNew && (
            <Button
              look="link"
              onClick={() => {
                // Whoever began already has agreed to it.
                if (isBegun(buildingId) || confirm(START_OVER)) setBuilding(buildingId)
              }}
            >
              Rebuild
            </Button>
          )}
        </SheetHeader>
      }
      tabs={
        <>
          {levelling && leveling && (
            <LevelUpDialog
              pack={pack}
              character={character}
              leveling={leveling}
              gains={sheet.features.flatMap(({ next }) => next)}
              act={act}
              onDone={() => {
                setLevelling(false)
                levelButton.current?.focus()
              }}
            />
          )}
          {resting && onAction && <ShortRestBanner pack={pack} sheet={sheet} act={act} />}
          {canBuild && isNew && (
            <Invitation
              begun={isBegun(buildingId)}
              prepare={BuilderFlow.prepare}
              onStart={() => setBuilding(buildingId)}
            />
          )}
          <SheetTabs tabs={tabs} open={open} panel={tabId} onOpen={setOpen} />
        </>
      }
      tab={open}
      foot={isAtTable && <LastRollToast table={table} between="Your next roll shows here." />}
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
