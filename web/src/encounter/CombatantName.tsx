import type { ReactNode } from 'react'
import './CombatantName.css'

const NUMBERED = /^(.*\S)(\s+\d+)$/

/** Where a name has too little room, it is cut before the number that tells it from its likes: "Bugbe… 3". */
export function CombatantName({ name, children }: { name: string; children?: ReactNode }) {
  const [, start = name, number] = NUMBERED.exec(name) ?? []
  return (
    <span className="combatant-name">
      <span dir="auto">{start}</span>
      {number}
      {children}
    </span>
  )
}
