// Blocks of a pack go through each other: every feature set reads a whole catalog, every row of a list
// makes every roll. A few thousand of each fit into a small file and would hold up a server for minutes.
import { isRecord } from '../records.ts'
import type { CatalogEntry } from '../types.ts'

/**
 * What all of a pack's blocks may ask for together, in steps of about 0.1 µs. The 2024 rules, the largest
 * game system installed, need a tenth of it.
 */
export const MAX_WORK = 2_000_000

/** Going through a record costs as much as this many of its values. */
const RECORD = 10
/** What a step reads of a text that is only shown. A roll is taken apart, at a step for each character. */
export const TEXT_STEP = 10
/** Up to here, the texts of a catalog's entries don't differ enough to matter in a roll. */
export const SHORT_TEXT = 20

export interface CatalogSize {
  /** Steps through all entries, and through the largest of them. */
  all: number
  largest: number
  /** The length of the longest text under each name, at any depth. Short ones are left out. */
  texts: ReadonlyMap<string, number>
}

const sizes = new WeakMap<readonly CatalogEntry[], CatalogSize>()

export function sizeOf(entries: readonly CatalogEntry[]): CatalogSize {
  const known = sizes.get(entries)
  if (known) return known
  const texts = new Map<string, number>()
  const size = { all: 0, largest: 0, texts }
  for (const entry of entries) {
    const steps = stepsThrough(entry, '', texts)
    size.all += steps
    size.largest = Math.max(size.largest, steps)
  }
  sizes.set(entries, size)
  return size
}

function stepsThrough(value: unknown, name: string, texts: Map<string, number>): number {
  if (typeof value === 'string') {
    const { length } = value
    if (length > SHORT_TEXT && length > (texts.get(name) ?? 0)) texts.set(name, length)
    return 1 + length / TEXT_STEP
  }
  let steps = 1
  if (Array.isArray(value)) {
    for (const inner of value) steps += stepsThrough(inner, name, texts)
  } else if (isRecord(value)) {
    steps += RECORD
    for (const key in value) steps += stepsThrough(value[key], key, texts)
  }
  return steps
}
