import { useEffect, useRef } from 'react'
import type { RollLine, Stamp } from '../../../protocol/index.ts'
import type { TableHandle } from '../table/handle.ts'
import type { Entry, TableState } from '../table/types.ts'

export type OwnRoll = RollLine & Stamp

const newest = ({ log, me }: TableState): OwnRoll | undefined => {
  const isOwn = (entry: Entry): entry is OwnRoll => entry.type === 'roll' && entry.fromId === me?.id
  return log.findLast(isOwn)
}

/** Hears of each roll of the own seat as it arrives. Those of the history, asked for later, are none of them. */
export function useOwnRolls(table: TableHandle, onRoll: (roll: OwnRoll) => void): void {
  const listener = useRef(onRoll)
  useEffect(() => {
    listener.current = onRoll
  })
  useEffect(
    () =>
      table.subscribe((state, before) => {
        if (state.log === before.log) return
        const roll = newest(state)
        const known = (entries: Entry[]) => entries.some(({ id }) => id === roll?.id)
        if (roll && !known(before.log) && !known(before.history)) listener.current(roll)
      }),
    [table],
  )
}
