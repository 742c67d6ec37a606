import { useEffect, useRef } from 'react'
import { arrivedRoll, type OwnRoll } from './arrived-roll.ts'
import type { SheetTable } from './types.ts'

/** Hears of each roll of the own seat as it arrives. */
export function useOwnRolls(table: SheetTable, onRoll: (roll: OwnRoll) => void): void {
  const listener = useRef(onRoll)
  useEffect(() => {
    listener.current = onRoll
  })
  useEffect(
    () =>
      table.subscribe((state, before) => {
        const roll = arrivedRoll(state, before)
        if (roll) listener.current(roll)
      }),
    [table],
  )
}
