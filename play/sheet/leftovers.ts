// Rules are worked on and updated while people play by them. Where they don't take all of a character any more, it is
// played as far as they do, and stays on its seat as it was made. What was left out takes its place again once they
// have one for it, unless somebody chose anew there meanwhile.
import { placesBefore } from '../../engine/character/places-before.ts'
import { resolveCharacter, sanitizeCharacter } from '../../engine/index.ts'
import { keyed, own } from '../../engine/records.ts'
import { same } from '../../engine/same.ts'
import { NEW_CHARACTER_NAME } from '../../engine/terms.ts'
import type { Character, Pack, StoredRow, StoredTag } from '../../engine/types.ts'
import type { Core } from '../core.ts'
import type { Room, Seat } from '../tables/room.ts'

/** Of what waits for one character, in characters as a file has them. No page can send as many. */
const MAX_WAITING = 1_000_000

/** "Mira, Odo and Fay" */
const NAMES = new Intl.ListFormat('en-GB')

interface Fitted {
  /** As these rules take it. */
  character: Character
  /** The same with all that waits for other rules; null while nothing does. */
  whole: Character | null
  /** Whether something that waited has its place again. */
  regained: boolean
}

/** The rules that a character already fits, so that they needn't be tried on it again. */
const fittedTo = new WeakMap<Character, Pack>()

/** A seat's changed character as its rules take it, with all that waited for them. */
export function fitted(
  pack: Pack,
  { characters, asMade }: Pick<Seat, 'characters' | 'asMade'>,
  changed: Character,
): Fitted {
  const clean = sanitizeCharacter(pack, changed)
  fittedTo.set(clean, pack)
  const stored = characters[pack.id]
  const made = asMade[pack.id] ?? stored
  if (!stored || !made || (made === stored && fittedTo.get(stored) === pack)) {
    return { character: clean, whole: null, regained: false }
  }
  const shown = sanitizeCharacter(pack, stored)
  const now = withFullPools(pack, shown, clean)
  const wished = withWaiting(pack, made, shown, now)
  const character = sanitizeCharacter(pack, wished ?? now)
  fittedTo.set(character, pack)
  return {
    character,
    whole: wished && withWaiting(pack, wished, character),
    regained: !same(character, now),
  }
}

/** Whether a seat's character has something that its game system doesn't take at the moment. */
export function holdsMore(pack: Pack, { characters, asMade }: Seat): boolean {
  const made = asMade[pack.id] ?? characters[pack.id]
  return made !== undefined && isMore(pack, made)
}

const isMore = (pack: Pack, made: Character) =>
  withWaiting(pack, made, sanitizeCharacter(pack, made)) !== null

/** What its old rules start everybody with is nobody's loss, as when a pool was only tried. */
function losesSome(pack: Pack, made: Character): boolean {
  const old = fittedTo.get(made)
  const remade = old && sanitizeCharacter(old, sanitizeCharacter(pack, made))
  return isMore(pack, made) && !same(remade, made)
}

const toldOf = new WeakMap<Room, Pack>()

/** Says once whose characters hold what these rules don't take any more. It stays in the log for a GM who is away. */
export function tellOutdated(core: Pick<Core, 'broadcast'>, room: Room, pack: Pack): void {
  if (toldOf.get(room) === pack) return
  toldOf.set(room, pack)
  const names = [...room.seats.values()].flatMap(({ characters }) => {
    const stored = characters[pack.id]
    const isMade = stored !== undefined && stored.name !== NEW_CHARACTER_NAME
    return isMade && losesSome(pack, stored) ? stored.name : []
  })
  if (names.length === 0) return
  core.broadcast(room, {
    type: 'system',
    text: `Some of what ${NAMES.format(names)} had is no longer in the rules of ${pack.name}. It is kept, and comes back once the rules have it again.`,
  })
}

/** Rules that allow less make a pool look full, and pages leave full pools out. It holds what it held. */
function withFullPools(pack: Pack, shown: Character, now: Character): Character {
  const resources = Object.assign(keyed<{ value: number }>(), now.resources)
  for (const { key, value } of resolveCharacter(pack, shown).resources) {
    const pool = own(shown.resources, key)
    if (pool && resources[key]?.value === value) resources[key] = pool
  }
  return { ...now, resources }
}

/**
 * The character as it is `now`, with all that waits: what somebody made, what the rules left out of it as it was
 * `shown`, and what nobody touched since. Null while nothing waits.
 */
function withWaiting(
  pack: Pack,
  made: Character,
  shown: Character,
  now: Character = shown,
): Character | null {
  let room = MAX_WAITING
  let isMore = false
  const waits = (value: unknown) => {
    room -= JSON.stringify(value).length
    isMore ||= room >= 0 && holdsAnything(value)
    return room >= 0
  }

  function over<T>(was: Record<string, T>, before: Record<string, T>, after: Record<string, T>) {
    const whole = Object.assign(keyed<T>(), after)
    for (const [key, value] of Object.entries(was)) {
      const old = own(before, key)
      if (!same(value, old) && same(old, own(after, key)) && waits(value)) whole[key] = value
    }
    return whole
  }

  function rowsOver(key: string): StoredRow[] {
    const [was = [], before = [], after = []] = [made, shown, now].map(({ lists }) =>
      own(lists, key),
    )
    const places = placesBefore(before, after)
    const retired = retiredColumns(pack, key)
    const rows = after.map((row, at) => {
      const place = places[at] ?? -1
      const { tags = [], ...cells } = was[place] ?? {}
      for (const column of retired) Reflect.deleteProperty(cells, column)
      const whole: StoredRow = over(cells, before[place] ?? {}, row)
      const all = tagsOver(tags, before[place]?.tags, row.tags)
      if (!same(all, row.tags ?? []) && waits(all)) whole.tags = all
      return whole
    })
    // The last are those that their list has no room for.
    return [...rows, ...was.slice(before.length).filter(waits)]
  }

  const lists = keyed<StoredRow[]>()
  for (const key of Object.keys({ ...now.lists, ...made.lists })) lists[key] = rowsOver(key)
  const whole = {
    ...now,
    fields: over(made.fields, shown.fields, now.fields),
    attributes: over(made.attributes, shown.attributes, now.attributes),
    skills: over(made.skills, shown.skills, now.skills),
    resources: over(made.resources, shown.resources, now.resources),
    lists,
  }
  return isMore ? whole : null
}

/** A tag that is in no catalog any more is shown by the name that somebody gave it, or not at all. */
function tagsOver(was: StoredTag[], before: StoredTag[] = [], after: StoredTag[] = []) {
  const isOf = ({ ref, ...rest }: StoredTag, tag: StoredTag) =>
    same(tag, rest) || same(tag, { ref, ...rest })
  return [
    ...after.map((tag) => was.find((each) => isOf(each, tag)) ?? tag),
    ...was.filter((each) => !before.some((tag) => isOf(each, tag))),
  ]
}

/** Their values live on in another column, or as a tag. */
function retiredColumns(pack: Pack, key: string): string[] {
  const list = pack.lists.find((each) => each.key === key)
  const replaced = list?.columns.flatMap(({ replaces }) => replaces?.column ?? []) ?? []
  return [...replaced, ...(list?.tags?.replaces ?? []).map(({ column }) => column)]
}

/** An empty box and a nought are soon made again. */
function holdsAnything(value: unknown): boolean {
  return typeof value === 'object' && value !== null
    ? Object.values(value).some(holdsAnything)
    : Boolean(value)
}
