// Says what a record must look like to be taken whole, member by member. For records that come in bulk, such as
// a backup; a form with a few fields is read with `read.ts`. A type that gains a member won't compile here
// until its shape names it too.
import { keyed } from '../../engine/records.ts'
import { COLOR_PATTERN } from '../../protocol/index.ts'
import { isRecord, list, record } from './read.ts'

export type Guard<T> = (value: unknown) => value is T

type OptionalKey<T> = { [K in keyof T]-?: object extends Pick<T, K> ? K : never }[keyof T]

type Members<T, Keys extends keyof T> = { [K in Keys]-?: Guard<Required<T>[K]> }

export const isText: Guard<string> = (value) => typeof value === 'string'
export const isNumber = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value)
export const isFlag: Guard<boolean> = (value) => typeof value === 'boolean'

export function within(min: number, max: number): Guard<number> {
  return (value): value is number => isNumber(value) && value >= min && value <= max
}

export function matching(pattern: RegExp): Guard<string> {
  return (value): value is string => isText(value) && pattern.test(value)
}

export const isColor = matching(COLOR_PATTERN)

export function oneOf<const T>(...allowed: T[]): Guard<T> {
  return (value): value is T => allowed.some((each) => each === value)
}

export function either<A, B>(first: Guard<A>, second: Guard<B>): Guard<A | B> {
  return (value): value is A | B => first(value) || second(value)
}

export function orNull<T>(guard: Guard<T>): Guard<T | null> {
  return either(guard, oneOf(null))
}

export function listOf<T>(guard: Guard<T>): Guard<T[]> {
  return (value): value is T[] => Array.isArray(value) && value.every(guard)
}

export function mapOf<T>(guard: Guard<T>): Guard<Record<string, T>> {
  return (value): value is Record<string, T> => isRecord(value) && Object.values(value).every(guard)
}

/** What must be there, and what may be. Members that neither names are let through. */
export function shape<T extends object>(
  required: Members<T, Exclude<keyof T, OptionalKey<T>>>,
  ...rest: [OptionalKey<T>] extends [never] ? [] : [optional: Members<T, OptionalKey<T>>]
): Guard<T> {
  const needed = Object.entries<Guard<unknown>>(required)
  const allowed = Object.entries<Guard<unknown>>(rest[0] ?? {})
  return (value): value is T =>
    isRecord(value) &&
    needed.every(([key, fits]) => fits(value[key])) &&
    allowed.every(([key, fits]) => value[key] === undefined || fits(value[key]))
}

export function fitting<T>(value: unknown, fits: Guard<T>): T | null {
  return fits(value) ? value : null
}

export function allFitting<T>(value: unknown, fits: Guard<T>): T[] {
  return list(value).filter(fits)
}

/** The members of a record that fit, in a map that has no others. */
export function membersFitting<T>(value: unknown, fits: Guard<T>): Record<string, T> {
  const kept = keyed<T>()
  for (const [key, member] of Object.entries(record(value))) if (fits(member)) kept[key] = member
  return kept
}

/** Records by their ids: those that fit, and apart from them the others, for whoever must not lose them. */
export function sorted<T>(
  entries: Iterable<[id: string, entry: unknown]>,
  fits: Guard<T>,
): { known: Map<string, T>; strange: Map<string, unknown> } {
  const known = new Map<string, T>()
  const strange = new Map<string, unknown>()
  for (const [id, entry] of entries) {
    if (fits(entry)) known.set(id, entry)
    else strange.set(id, entry)
  }
  return { known, strange }
}
