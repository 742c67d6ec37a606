// A character that was changed here and by the server at once. What the player did stays, but where the server
// changed the same value: a hit that landed isn't undone by typing in the notes.
import { keyed, own } from '../../../engine/records.ts'
import type { Character, StoredRow } from '../../../engine/types.ts'
import { same } from './same.ts'

/** `known` is what the server had of this page: first what it last confirmed, then what it may have taken since. */
type Merge<T> = (mine: T, theirs: T, known: T[]) => T
type Row = Record<string, unknown>

export const mergeCharacters: Merge<Character> = (mine, theirs, known) => {
  const of = <K extends keyof Character>(key: K): Character[K][] => known.map((each) => each[key])
  const names = of('name')
  return {
    ...theirs,
    // The server trims names.
    name: value(mine.name, theirs.name, [...names, ...names.map((name) => name.trim())]),
    fields: byKey<unknown>(value)(mine.fields, theirs.fields, of('fields')),
    attributes: byKey<number>(value)(mine.attributes, theirs.attributes, of('attributes')),
    skills: byKey<Character['skills'][string]>(value)(mine.skills, theirs.skills, of('skills')),
    resources: byKey<{ value: number }>(value)(mine.resources, theirs.resources, of('resources')),
    lists: byKey<StoredRow[]>(rows)(mine.lists, theirs.lists, of('lists')),
  }
}

function value<T>(mine: T, theirs: T, known: T[]): T {
  if (same(mine, known[0])) return theirs
  return known.some((each) => same(each, theirs)) ? mine : theirs
}

function byKey<T>(each: Merge<T | undefined>): Merge<Record<string, T>> {
  return (mine, theirs, known) => {
    const merged = keyed<T>()
    for (const key of new Set([...Object.keys(theirs), ...Object.keys(mine)])) {
      const before = known.map((values) => own(values, key))
      const kept = each(own(mine, key), own(theirs, key), before)
      if (kept !== undefined) merged[key] = kept
    }
    return merged
  }
}

/** Rows have no names: they are told apart by their place, as long as neither side took one away. */
function rows(
  mine: StoredRow[] | undefined,
  theirs: StoredRow[] | undefined,
  known: (StoredRow[] | undefined)[],
): StoredRow[] | undefined {
  if (!mine || !theirs || same(mine, known[0])) return theirs
  // The latest the server can have built on, or a row it already took would be added again.
  const begun = known.findLast((each) => each && same(each, theirs.slice(0, each.length)))
  if (begun) return [...mine, ...theirs.slice(begun.length)]
  const before = known.filter((each) => each?.length === theirs.length)
  if (mine.length !== theirs.length || before.length === 0) return theirs
  return theirs.map((row, place) => {
    const rowsBefore: Row[] = before.map((each) => each?.[place] ?? {})
    return byKey<unknown>(value)(mine[place] ?? row, row, rowsBefore)
  })
}
