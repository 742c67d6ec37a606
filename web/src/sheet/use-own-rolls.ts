import { useEffect, useRef } from 'react'
import type { TableHandle } from '../table/handle.ts'
import { arrivedRoll, type OwnRoll } from './arrived-roll.ts'

/** Hears of each roll of the own seat as it arrives. */
export function useOwnRolls(table: TableHandle, onRoll: (roll: OwnRoll) => void): void {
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
