// A character that was changed here and by the server at once. What was typed here stays, and so does what the server
// changed elsewhere. Where both changed the same value, a player's page gives way: a hit that landed isn't undone by
// typing in the notes.
import { keyed, own } from '../records.ts'
import { same } from '../same.ts'
import type { Character, StoredRow } from '../types.ts'

export type Side = 'mine' | 'theirs'

/**
 * `known` is what the server had of this page: first what it last confirmed, then what it may have taken since.
 * `wins` says whose change stands where both changed the same.
 */
type Merge<T> = (mine: T, theirs: T, known: T[], wins: Side) => T
type Row = Record<string, unknown>

export const mergeCharacters: Merge<Character> = (mine, theirs, known, wins) => {
  const of = <K extends keyof Character>(key: K): Character[K][] => known.map((each) => each[key])
  const names = of('name')
  // The server trims names.
  const name = names.some((sent) => sent.trim() === theirs.name) ? 'mine' : wins
  return {
    ...theirs,
    name: value(mine.name, theirs.name, names, name),
    fields: byKey<unknown>(value)(mine.fields, theirs.fields, of('fields'), wins),
    attributes: byKey<number>(value)(mine.attributes, theirs.attributes, of('attributes'), wins),
    skills: byKey<Character['skills'][string]>(value)(
      mine.skills,
      theirs.skills,
      of('skills'),
      wins,
    ),
    resources: byKey<{ value: number }>(value)(
      mine.resources,
      theirs.resources,
      of('resources'),
      wins,
    ),
    lists: byKey<StoredRow[]>(rows)(mine.lists, theirs.lists, of('lists'), wins),
  }
}

function value<T>(mine: T, theirs: T, known: T[], wins: Side): T {
  // What was changed and changed back here is a change too, as long as the server may have the first of them.
  const untouched = known.every((each) => same(each, mine))
  if (untouched) return theirs
  return wins === 'mine' || known.some((each) => same(each, theirs)) ? mine : theirs
}

function byKey<T>(each: Merge<T | undefined>): Merge<Record<string, T>> {
  return (mine, theirs, known, wins) => {
    const merged = keyed<T>()
    for (const key of new Set([...Object.keys(theirs), ...Object.keys(mine)])) {
      const before = known.map((values) => own(values, key))
      const kept = each(own(mine, key), own(theirs, key), before, wins)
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
  wins: Side,
): StoredRow[] | undefined {
  if (!mine || !theirs || known.every((each) => same(each, mine))) return theirs
  // The latest the server can have built on, or a row it already took would be added again.
  const begun = known.findLast((each) => each && same(each, theirs.slice(0, each.length)))
  if (begun) return [...mine, ...theirs.slice(begun.length)]
  const before = known.filter((each) => each?.length === theirs.length)
  if (mine.length !== theirs.length || before.length === 0) return wins === 'mine' ? mine : theirs
  return theirs.map((row, place) => {
    const rowsBefore: Row[] = before.map((each) => each?.[place] ?? {})
    return byKey<unknown>(value)(mine[place] ?? row, row, rowsBefore, wins)
  })
}
