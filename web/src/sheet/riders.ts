// Which of the riders that are switched on go with a roll, and which of them it switches off.
import type { SheetRider } from '../../../engine/types.ts'
import type { RollTarget } from '../../../protocol/index.ts'
import type { PackFile, PackListRoll } from './pack-file.ts'

/** What the game system says of a roll, where it is one of a list. */
export function listRollOf({ lists }: PackFile, target: RollTarget): PackListRoll | undefined {
  if (target.kind !== 'list') return
  const list = lists?.find(({ key }) => key === target.list)
  return list?.rolls?.find(({ key }) => key === target.roll)
}

export function ridersFor(target: RollTarget, active: string[], known: SheetRider[]): string[] {
  if (target.kind !== 'list') return []
  const lists = (key: string) => known.find((rider) => rider.key === key)?.lists ?? []
  return active.filter((key) => lists(key).includes(target.list))
}

/** What stays on after these riders went out with a roll. */
export function afterRoll(
  pack: PackFile,
  target: RollTarget,
  active: string[],
  sent: string[],
  known: SheetRider[],
): string[] {
  const { attack, damage } = listRollOf(pack, target) ?? {}
  const cleared = known
    .filter(({ key }) => sent.includes(key))
    .filter(
      ({ clearsAfter }) =>
        (clearsAfter === 'damage' && damage) || (clearsAfter === 'attack' && attack),
    )
  return without(active, cleared)
}

/** A miss ends what was meant for the damage. */
export function afterMiss(active: string[], known: SheetRider[]): string[] {
  return without(
    active,
    known.filter(({ clearsAfter }) => clearsAfter === 'damage'),
  )
}

const without = (active: string[], riders: SheetRider[]): string[] =>
  active.filter((key) => !riders.some((rider) => rider.key === key))
