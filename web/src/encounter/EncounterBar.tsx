import { memo, useEffect, useRef } from 'react'
import type { CombatantView, PlayerRecord } from '../../../protocol/index.ts'
import type { PackFile } from '../sheet/pack-file.ts'
import type { TableHandle } from '../table/handle.ts'
import { type Report, useReport } from '../table/use-report.ts'
import { Button } from '../ui/Button.tsx'
import { TOUCH, useMedia } from '../ui/use-media.ts'
import { AddEffect } from './AddEffect.tsx'
import { CombatantChip } from './CombatantChip.tsx'
import { CombatantName } from './CombatantName.tsx'
import { ReactionButton } from './ReactionButton.tsx'
import { useTurnButton } from './use-turn-button.ts'
import './EncounterBar.css'

/** The fight at a glance, for everybody: whose turn it is, how each of them does, and at whom this seat aims. */
export const EncounterBar = memo(function EncounterBar({
  table,
  pack,
}: {
  table: TableHandle
  pack: PackFile | null
}) {
  const { round, combatants } = table.use(({ encounter }) => encounter)
  const me = table.use((state) => state.me)
  const players = table.use((state) => state.players)
  const targetId = table.use((state) => state.targetId)
  const { problem, report } = useReport(table)
  const touch = useMedia(TOUCH)
  const active = combatants.find(({ isTurn }) => isTurn)
  const list = useTurnInView(active?.id)
  if (!me || combatants.length === 0) return null

  const target = combatants.find(({ id }) => id === targetId)
  const mine = active?.seatId === me.id
  return (
    <section className="encounter-bar" aria-label="Combat tracker" data-mine={mine || undefined}>
      <div className="encounter-line">
        <h2 className="name">{round > 0 ? `Round ${round}` : 'Encounter'}</h2>
        {active && <Turn table={table} active={active} me={me} report={report} />}
        {pack && <ReactionButton table={table} pack={pack} report={report} />}
        {target ? (
          <div className="encounter-target">
            Target:{' '}
            <b>
              <CombatantName name={target.name} />
            </b>
            {pack && <AddEffect table={table} pack={pack} to={target} />}
            <Button look="link" onClick={() => table.chooseTarget(null)}>
              clear
            </Button>
          </div>
        ) : (
          <p className="encounter-target">{touch ? 'Tap' : 'Click'} someone to target them</p>
        )}
      </div>
      {problem && (
        <p className="encounter-problem" role="alert">
          {problem}
        </p>
      )}
      <ol ref={list}>
        {combatants.map((combatant) => (
          <CombatantChip
            key={combatant.id}
            combatant={combatant}
            color={players.find(({ id }) => id === combatant.seatId)?.color}
            me={me}
            targeted={combatant.id === targetId}
            onTarget={table.chooseTarget}
            onRemoveEffect={(effectId) => report(table.removeEffect(combatant.id, effectId))}
          />
        ))}
      </ol>
    </section>
  )
})

function Turn({
  table,
  active: { id, name, seatId },
  me,
  report,
}: {
  table: TableHandle
  active: CombatantView
  me: PlayerRecord
  report: Report
}) {
  const mine = seatId === me.id
  const mayEnd = mine || me.isGM
  const end = useTurnButton(mayEnd ? id : undefined, () => report(table.endTurn(id)))
  return (
    <>
      <p className="encounter-turn">
        {mine ? (
          <b>Your turn</b>
        ) : (
          <>
            Turn:{' '}
            <b>
              <CombatantName name={name} />
            </b>
          </>
        )}
      </p>
      {mayEnd && (
        <Button
          {...end}
          asks
          look="main"
          size="small"
          aria-label={mine ? undefined : `End ${name}’s turn`}
        >
          {mine ? (
            'End turn'
          ) : (
            <span>
              End <CombatantName name={name}>’s turn</CombatantName>
            </span>
          )}
        </Button>
      )}
    </>
  )
}

/** Pushes the list, and nothing around it, to whoever has the turn. */
function useTurnInView(activeId: string | undefined) {
  const list = useRef<HTMLOListElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another turn has another place
  useEffect(() => {
    const { current } = list
    if (!current) return
    // A panel that opens beside the map leaves less room, and the rows break elsewhere.
    const sizes = new ResizeObserver(() => showTurn(current))
    sizes.observe(current)
    return () => sizes.disconnect()
  }, [activeId])
  return list
}

function showTurn(list: HTMLElement): void {
  const active = list.querySelector<HTMLElement>('[aria-current]')
  if (!active) return
  const { offsetTop: top, offsetLeft: left, offsetHeight: height, offsetWidth: width } = active
  const { scrollTop, scrollLeft, clientHeight, clientWidth } = list
  const inView =
    top >= scrollTop &&
    top + height <= scrollTop + clientHeight &&
    left >= scrollLeft &&
    left + width <= scrollLeft + clientWidth
  if (!inView) list.scrollTo(left, top)
}
