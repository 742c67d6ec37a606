import { useMemo, useState } from 'react'
import type { RollTarget, SeatSheet } from '../../../protocol/index.ts'
import type { Entry, TableState } from '../table/types.ts'
import type { PackFile } from './pack-file.ts'
import { afterMiss, afterRoll, ridersFor } from './riders.ts'
import type { Riders, SheetTable } from './types.ts'

type Send = (target: RollTarget, riders: string[]) => void

/** Which attack of the own seat missed, if the newest did. */
function newestMiss({ log, history, me }: TableState): string | null {
  const isAttack = (entry: Entry) =>
    entry.type === 'roll' && entry.fromId === me?.id && entry.outcome !== undefined
  const newest = log.findLast(isAttack) ?? history.findLast(isAttack)
  return newest?.type === 'roll' && newest.outcome === 'miss' ? newest.id : null
}

/** What the player switched on for the next attack, and a roll that takes it along. */
export function useRiders(
  table: SheetTable,
  pack: PackFile | null,
  sheet: SeatSheet | null,
  send: Send,
): { riders: Riders; roll: (target: RollTarget) => void } {
  const [active, setActive] = useState<string[]>([])
  const known = sheet?.riders ?? []
  // Read, not listened for: it may come while the sheet is closed.
  const miss = table.use(newestMiss)
  const [heard, setHeard] = useState(miss)
  if (miss !== heard) {
    setHeard(miss)
    if (miss) setActive(afterMiss(active, known))
  }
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
