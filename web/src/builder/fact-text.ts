import { own } from '../../../engine/records.ts'
import type { PackEntry } from '../sheet/pack-file.ts'
import type { Fact } from './steps.ts'

/** What an entry has to say about a fact; nothing when it says nothing. */
export function factText({ prop, prefix, suffix }: Fact, entry: PackEntry): string {
  const value = own(entry, prop)
  if (value === undefined || value === null || value === false || value === '') return ''
  const words = Array.isArray(value) ? value.join(', ') : value === true ? 'Yes' : String(value)
  return `${prefix}${words}${suffix}`
}
