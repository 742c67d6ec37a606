import { useEffect, useRef, useState } from 'react'
import { refused } from '../../../../protocol/index.ts'
import type { PackFile } from '../../sheet/pack-file.ts'
import type { TableHandle } from '../../table/handle.ts'
import { useReport } from '../../table/use-report.ts'
import { Button } from '../../ui/Button.tsx'
import { PanelTitle } from '../../ui/PanelTitle.tsx'
import { Segments } from '../../ui/Segments.tsx'
import { SidePanel } from '../../ui/SidePanel.tsx'
import { TOUCH, useMedia } from '../../ui/use-media.ts'
import { useTurnButton } from '../use-turn-button.ts'
import { CombatantCard } from './CombatantCard.tsx'
import { CreatureSearch } from './CreatureSearch.tsx'
import { MakeCreature } from './MakeCreature.tsx'
import { PanelFoot } from './PanelFoot.tsx'
import './EncounterPanel.css'

const NORMAL = 'normal'
/** How monsters attack. */
const MODES = [
  { key: NORMAL, name: 'Normal' },
  { key: 'advantage', name: 'Advantage' },
  { key: 'disadvantage', name: 'Disadvantage' },
]

/** The GM builds the fight here and plays its monsters. */
export function EncounterPanel({
  table,
  pack,
  onClose,
}: {
  table: TableHandle
  pack: PackFile | null
  onClose: () => void
}) {
  const { round, combatants } = table.use(({ encounter }) => encounter)
  const players = table.use((state) => state.players)
  const targetId = table.use((state) => state.targetId)
  const [mode, setMode] = useState(NORMAL)
  const [making, setMaking] = useState(false)
  const [made, setMade] = useState(0)
  const { problem, done, report } = useReport(table)
  const touch = useMedia(TOUCH)
  const target = combatants.find(({ id }) => id === targetId)
  const activeId = combatants.find(({ isTurn }) => isTurn)?.id
  const cards = useTurnInView(activeId)
  const empty = combatants.length === 0

  async function addParty() {
    const answer = await table.gm('gm:encounter:addParty', {})
    const nobody = !refused(answer) && answer.added === 0
    report(answer, nobody ? 'Nobody else has a character to fight with.' : 'Party added.')
  }
  function rollInitiative() {
    const begun = round > 0
    const again =
      'Roll again for everybody, and start over at round 1? If you don’t, whoever has no number yet acts last.'
    if (!begun || confirm(again)) report(table.gm('gm:encounter:initiative', {}))
  }
  const nextTurn = useTurnButton(activeId, () =>
    report(table.gm('gm:encounter:next', activeId ? { combatantId: activeId } : {})),
  )
  function end() {
    if (confirm('End the encounter and clear everyone out of it?')) {
      report(table.gm('gm:encounter:clear', {}), 'Cleared.')
    }
  }
  return (
    <SidePanel
      label="Encounter"
      head={
        <PanelTitle
          title="Encounter"
          facts={
            <>
              {combatants.length} in the fight
              {round > 0 && ` · round ${round}`}
              {target && (
                <>
                  {' · target: '}
                  <b>{target.name}</b>
                </>
              )}
            </>
          }
        />
      }
      closeLabel="Close encounter panel"
      onClose={onClose}
      tabs={
        <div className="encounter-run">
          <Button asks onClick={addParty}>
            Add the party
          </Button>
          <Button asks disabled={empty} onClick={rollInitiative}>
            Roll initiative
          </Button>
          <Button {...nextTurn} asks disabled={empty}>
            Next turn
          </Button>
          <Button asks look="remove" disabled={empty} onClick={end}>
            End
          </Button>
        </div>
      }
      foot={<PanelFoot table={table} problem={problem} done={done} />}
    >
      <div ref={cards} className="encounter-panel">
        {round === 0 && (
          <p className="hint">
            Players see the names of everyone you add here, even before the fight begins.
          </p>
        )}
        <CreatureSearch table={table} report={report} made={made} onMake={() => setMaking(true)} />
        {making && (
          <MakeCreature
            table={table}
            report={report}
            onMade={() => {
              setMaking(false)
              setMade(made + 1)
            }}
            onClose={() => setMaking(false)}
          />
        )}
        {combatants.some(({ kind }) => kind === 'monster') && (
          <div>
            <Segments
              label="Monster attacks"
              options={MODES}
              chosen={mode}
              wide
              onChoose={setMode}
            />
            {!target && (
              <p className="hint">
                {touch ? 'Tap' : 'Click'} a character in the encounter bar to aim monster attacks at
                them.
              </p>
            )}
          </div>
        )}
        {combatants.map((combatant) => (
          <CombatantCard
            key={combatant.id}
            combatant={combatant}
            color={players.find((player) => player.id === combatant.seatId)?.color}
            pack={pack}
            table={table}
            mode={mode === NORMAL ? null : mode}
            target={target?.name}
            report={report}
          />
        ))}
      </div>
    </SidePanel>
  )
}

const TAKES_TEXT = 'input, select, textarea'

/** Brings the card whose turn begins into view, but not while the GM types something elsewhere in the panel. */
function useTurnInView(activeId: string | undefined) {
  const cards = useRef<HTMLDivElement>(null)
  const before = useRef(activeId)
  useEffect(() => {
    if (activeId === before.current) return
    before.current = activeId
    const typing = cards.current?.querySelector(':focus')?.matches(TAKES_TEXT)
    if (!typing)
      cards.current?.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest' })
  }, [activeId])
  return cards
}
