import { type ReactNode, useId } from 'react'
import { ChoiceCard } from '../../ui/ChoiceCard.tsx'
import { DiceIcon } from '../../ui/DiceIcon.tsx'
import './DiceWays.css'

/** The two ways to roll, told apart by their dice. */
export function DiceWays({
  one,
  handful,
  notes,
  isPool,
  onChoose,
}: {
  one: string
  handful: string
  /** Small print under each. */
  notes?: readonly [string, string]
  isPool: boolean
  onChoose: (isPool: boolean) => void
}) {
  const group = useId()
  const way = (name: string, note: string | undefined, pool: boolean, icon: ReactNode) => (
    <ChoiceCard
      group={group}
      name={name}
      chosen={isPool === pool}
      icon={icon}
      // What is chosen already keeps the dice it has.
      onChoose={() => pool !== isPool && onChoose(pool)}
    >
      {name}
      {note && <small>{note}</small>}
    </ChoiceCard>
  )
  return (
    <div className="dice-ways">
      {way(one, notes?.[0], false, <DiceIcon sides={20} size={34} />)}
      {way(handful, notes?.[1], true, <Handful />)}
    </div>
  )
}

function Handful() {
  return (
    <svg viewBox="0 0 24 24" width={34} height={34} aria-hidden="true">
      <g fill="none" stroke="currentColor" strokeWidth="1.4" strokeLinejoin="round">
        <rect x="2" y="11.5" width="9.5" height="9.5" rx="2" />
        <rect x="13" y="12.5" width="9" height="9" rx="2" />
        <rect x="7.5" y="2" width="8.5" height="8.5" rx="2" />
      </g>
      <path
        d="M11.75 6.25h0M4.9 14.4h0M8.6 18.1h0M15.6 15.1h0M17.5 17h0M19.4 18.9h0"
        stroke="currentColor"
        strokeWidth="2.1"
        strokeLinecap="round"
      />
    </svg>
  )
}
