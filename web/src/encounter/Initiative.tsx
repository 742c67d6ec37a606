import type { ReactNode } from 'react'
import { seatStyle } from '../ui/seat-colour.ts'
import './Initiative.css'

/** Somebody's place in the order of turns; a player's character has their colour down its side. */
export function Initiative({ value, color }: { value: ReactNode; color: string | undefined }) {
  return (
    <span className="initiative" style={color ? seatStyle(color) : undefined}>
      {value}
    </span>
  )
}
