// What a short or a long rest gives back to one character.
import { isRecord, keyed, own } from '../records.ts'
import type {
  Character,
  Pack,
  PackResource,
  RestChange,
  RestKind,
  RestResult,
  Sheet,
  SheetResource,
} from '../types.ts'
import { copyDeep } from './copy.ts'
import { numberFrom } from './formula-value.ts'
import { numberOr, roundDown } from './numbers.ts'
import { resolveCharacter } from './resolve.ts'
import { textOf } from './text.ts'

/** The character given stays as it is; the result holds a copy with what came back. */
export function applyRest(
  pack: Pack,
  character: Character,
  kind: RestKind,
  sheet: Sheet = resolveCharacter(pack, character),
): RestResult {
  const rested = copyDeep(character)
  if (kind !== 'short' && kind !== 'long') return { character: rested, changes: [] }
  return {
    character: rested,
    changes: [...restPools(pack, sheet, rested, kind), ...restRows(pack, sheet, rested, kind)],
  }
}

function restPools(pack: Pack, sheet: Sheet, rested: Character, kind: RestKind): RestChange[] {
  if (!isRecord(rested.resources)) rested.resources = keyed()
  const changes: RestChange[] = []
  const pools = new Map(sheet.resources.map((pool) => [pool.key, pool]))
  for (const resource of pack.resources) {
    const pool = pools.get(resource.key)
    if (!pool) continue
    const { key, name, value: from, max } = pool
    const to = restedValue(resource, pool, sheet, kind)
    if (to === from) continue
    rested.resources[key] = { value: to }
    changes.push({ key, name, from, to, max })
  }
  return changes
}

function restedValue(
  { recover }: PackResource,
  { value, min, max }: SheetResource,
  sheet: Sheet,
  kind: RestKind,
): number {
  const rule = recover[kind]
  switch (rule?.mode) {
    case 'all':
      return max
    case 'empty':
      return min
    case 'add': {
      const amount = roundDown(numberFrom(rule.ast, 0, sheet.scope))
      return amount > 0 ? Math.min(value + amount, max) : value
    }
    default:
      return value
  }
}

/** Rows with uses of their own, such as a feature that works twice a day. */
function restRows(pack: Pack, sheet: Sheet, rested: Character, kind: RestKind): RestChange[] {
  const changes: RestChange[] = []
  for (const list of pack.lists) {
    const { recharge } = list
    const stored = isRecord(rested.lists) ? own(rested.lists, list.key) : undefined
    if (!recharge || !Array.isArray(stored)) continue
    for (const { index, values } of sheet.lists.find((one) => one.key === list.key)?.rows ?? []) {
      const row = stored[index]
      if (!isRecord(row) || !recharge[kind].includes(values[recharge.when])) continue
      const most = numberOr(values[recharge.max], 0)
      const left = numberOr(values[recharge.column], 0)
      if (left === most) continue
      row[recharge.column] = most
      const name = textOf(values.name) || list.name
      changes.push({ key: `${list.key}:${index}`, name, from: left, to: most, max: most })
    }
  }
  return changes
}
