// Changed copies that share with the old value whatever stays the same. So a letter typed into one entry of a large game
// system copies that entry alone, and what changed is found by looking at what is no longer the very same.
import { isRecord } from '../../../../engine/records.ts'

type Members = Record<string, unknown>

/** The record with these members; those that are undefined now are gone. */
export function withMembers(record: Members, changes: Members): Members {
  const isSame = Object.entries(changes).every(([name, value]) => value === record[name])
  if (isSame) return record
  const members = Object.entries({ ...record, ...changes })
  return Object.fromEntries(members.filter(([, value]) => value !== undefined))
}

/** The list with its records changed. What is no list, or no record in it, stays as somebody wrote it. */
export function changeEach(
  list: unknown,
  change: (record: Members, place: number) => Members,
): unknown {
  if (!Array.isArray(list)) return list
  const changed = list.map((each, place) => (isRecord(each) ? change(each, place) : each))
  return changed.some((each, place) => each !== list[place]) ? changed : list
}
