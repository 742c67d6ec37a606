import { useMemo, useState } from 'react'
import type { RollTarget, SeatSheet } from '../../../protocol/index.ts'
import type { PackFile } from './pack-file.ts'
import { afterMiss, afterRoll, ridersFor } from './riders.ts'
import type { Riders, SheetTable } from './types.ts'
import { useOwnRolls } from './use-own-rolls.ts'

type Send = (target: RollTarget, riders: string[]) => void

/** What the player switched on for the next attack, and a roll that takes it along. */
export function useRiders(
  table: SheetTable,
  pack: PackFile | null,
  sheet: SeatSheet | null,
  send: Send,
): { riders: Riders; roll: (target: RollTarget) => void } {
  const [active, setActive] = useState<string[]>([])
  const known = sheet?.riders ?? []
  useOwnRolls(table, ({ outcome }) => {
    if (outcome === 'miss') setActive((now) => afterMiss(now, known))
  })
  const riders = useMemo(
    () => ({
      active,
      toggle: (key: string) =>
        setActive((now) =>
          now.includes(key) ? now.filter((each) => each !== key) : [...now, key],
        ),
    }),
    [active],
  )
  const roll = (target: RollTarget) => {
    const sent = ridersFor(target, active, known)
    send(target, sent)
    if (pack && sent.length > 0) setActive((now) => afterRoll(pack, target, now, sent, known))
  }
  return { riders, roll }
}
