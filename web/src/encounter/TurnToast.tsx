import { useEffect, useState } from 'react'
import type { TableHandle } from '../table/handle.ts'
import type { TableState } from '../table/types.ts'
import { DiceIcon } from '../ui/DiceIcon.tsx'
import { CombatantName } from './CombatantName.tsx'
import { playTurnChime } from './turn-chime.ts'
import './TurnToast.css'

const SHOWN_FOR_MS = 6000
/** A signal that waited longer, such as one from before the screen was left, is no news. */
const NEWS_FOR_MS = 10_000
const TITLE_MARK = '▶ Your turn — '

const isMyTurn = ({ encounter, me }: TableState) =>
  me !== null && encounter.combatants.some(({ isTurn, seatId }) => isTurn && seatId === me.id)

/** Calls a player whose turn has come: on the screen, by ear, and on the page's tab for as long as the turn lasts. */
export function TurnToast({ table }: { table: TableHandle }) {
  const signal = table.use((state) => state.turnSignal)
  const [shown, setShown] = useState<typeof signal>(null)
  useEffect(() => {
    if (!signal || Date.now() - signal.at > NEWS_FOR_MS) return
    setShown(signal)
    playTurnChime()
    const timer = setTimeout(() => setShown(null), SHOWN_FOR_MS)
    return () => clearTimeout(timer)
  }, [signal])
  const myTurn = table.use(isMyTurn)
  useTitleMark(myTurn)
  // Who ends the turn at once has read it.
  if (!shown || !myTurn) return null
  return (
    <div key={shown.at} className="turn-toast" role="alert">
      <button type="button" onClick={() => setShown(null)}>
        <DiceIcon sides={20} size={44} />
        <b>Your turn!</b>
        <span>
          <CombatantName name={shown.name}> -- round {shown.round}</CombatantName>
        </span>
      </button>
    </div>
  )
}

function useTitleMark(marked: boolean): void {
  useEffect(() => {
    if (!marked) return
    document.title = TITLE_MARK + document.title
    return () => {
      document.title = document.title.replace(TITLE_MARK, '')
    }
  }, [marked])
}
