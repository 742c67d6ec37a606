import { useEffect, useRef } from 'react'
import { arrivedRefusal, arrivedRoll, type NoRoll, type OwnRoll } from './arrived-roll.ts'
import type { SheetTable } from './types.ts'

/** Hears of each roll of the own seat as it arrives, and of each that was refused. */
export function useOwnRolls(
  table: SheetTable,
  onRoll: (roll: OwnRoll) => void,
  onRefusal?: (why: NoRoll) => void,
): void {
  const listener = useRef({ onRoll, onRefusal })
  useEffect(() => {
    listener.current = { onRoll, onRefusal }
  })
  useEffect(
    () =>
      table.subscribe((state, before) => {
        const roll = arrivedRoll(state, before)
        if (roll) listener.current.onRoll(roll)
        const refusal = arrivedRefusal(state, before)
        if (refusal) listener.current.onRefusal?.(refusal)
      }),
    [table],
  )
}
