// The three-way merge of a character that was changed here and by the server at once. What was typed here stays, and so
// does what the server changed elsewhere. Where both changed the same value, a player's page gives way: a hit that
// landed isn't undone by typing in the notes.
import { placesBefore } from '../../../engine/character/places-before.ts'
import { keyed, own } from '../../../engine/records.ts'
import { same } from '../../../engine/same.ts'
import type { Character, StoredRow } from '../../../engine/types.ts'

export type Side = 'mine' | 'theirs'

/**
 * `known` is what the server had of this page: first what it last confirmed, then what it may have taken since.
 * `wins` says whose change stands where both changed the same.
 */
type Merge<T> = (mine: T, theirs: T, known: T[], wins: Side) => T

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

/** Each row is followed from where it stood in what both sides began with. */
function rows(
  mine: StoredRow[] | undefined,
  theirs: StoredRow[] | undefined,
  known: (StoredRow[] | undefined)[],
  wins: Side,
): StoredRow[] | undefined {
  const began = theirs && nearest(known, theirs)
  if (!mine || !began) return value(mine, theirs, known, wins)
  if (same(began, mine)) return theirs

  const [here, there] = [placesBefore(began, mine), placesBefore(began, theirs)]
  const isChanged = (row: StoredRow, place: number) => !same(row, began[place])
  const kept = mine.flatMap<StoredRow>((row, at) => {
    const place = here[at]
    if (place === undefined) return row
    const other = theirs[there.indexOf(place)]
    if (other) return byKey<unknown>(value)(row, other, [began[place] ?? {}], wins)
    return wins === 'mine' && isChanged(row, place) ? row : []
  })
  const added = theirs.filter((row, at) => {
    const place = there[at]
    if (place === undefined) return true
    return wins === 'theirs' && !here.includes(place) && isChanged(row, place)
  })
  return [...kept, ...added]
}

/** The latest that the server can have built on, or a row that it took already would be added again. */
function nearest(known: (StoredRow[] | undefined)[], theirs: StoredRow[]): StoredRow[] | undefined {
  let found: StoredRow[] | undefined
  let least = Number.POSITIVE_INFINITY
  for (const each of known) {
    if (!each) continue
    const places = placesBefore(each, theirs)
    const kept = theirs.filter((row, at) => same(row, each[places[at] ?? -1])).length
    const apart = each.length - 2 * kept
    if (apart <= least) [found, least] = [each, apart]
  }
  return found
}
