// How each game was on past days, with a folder for each, so that last week's evening can be played again. The newest
// backup alone follows every slip: a game that was emptied, or an empty one that took its place.
import {
  closeSync,
  existsSync,
  mkdirSync,
  openSync,
  readdirSync,
  readSync,
  renameSync,
  rmdirSync,
  rmSync,
  statSync,
} from 'node:fs'
import { join } from 'node:path'
import { inAMoment } from '../../ground/files/held.ts'
import { reasonOf } from '../../ground/input/reason.ts'

export const EARLIER = 'earlier'

/** The last copy of each day on which a game was played, then of each week. A game that rests loses none of them. */
const DAYS = 7
const WEEKS = 12
/** In bytes, for all games together. */
const MAX_SIZE = 512 * 1024 * 1024

/** Another game that took the place of one on the same day lies in a folder of its own. */
const DAY = /^(\d{4}-\d{2}-\d{2})(?: \(\d+\))?$/

/** Takes from a backup that has been replaced what no later one holds: the last copy of a day, or of a game. */
export function keepEarlier(replaced: string, current: string, earlier: string): void {
  const kept = readdirSync(replaced).filter((name) => {
    try {
      return inAMoment(() => keepOne(name, replaced, current, earlier))
    } catch (fault) {
      // The others are still kept.
      console.error(`  How ${name} was before couldn’t be kept: ${reasonOf(fault)}`)
      return false
    }
  })
  if (kept.length > 0) thinOut(earlier)
}

/** False where a later one holds it. */
function keepOne(name: string, replaced: string, current: string, earlier: string): boolean {
  const [before, now] = [join(replaced, name), join(current, name)]
  if (existsSync(now) && dayOf(before) === dayOf(now) && isSameGame(before, now)) return false
  renameSync(before, placeFor(before, name, earlier))
  return true
}

function placeFor(copy: string, name: string, earlier: string): string {
  const day = dayOf(copy)
  for (let count = 1; ; count++) {
    const folder = join(earlier, count === 1 ? day : `${day} (${count})`)
    const place = join(folder, name)
    if (existsSync(place) && !isSameGame(place, copy)) continue
    mkdirSync(folder, { recursive: true })
    return place
  }
}

interface Copy {
  path: string
  game: string
  day: string
  size: number
}

export function thinOut(earlier: string, maxSize = MAX_SIZE): void {
  const games = new Map<string, Copy[]>()
  for (const copy of copiesIn(earlier))
    games.set(copy.game, [...(games.get(copy.game) ?? []), copy])
  for (const [game, copies] of games) games.set(game, copies.filter(isWorthKeeping()))
  let size = [...games.values()].flat().reduce((sum, copy) => sum + copy.size, 0)
  while (size > maxSize) {
    // Whichever game has the most of them, so that no long campaign costs another one its only copy.
    const [most = []] = [...games.values()].sort((a, b) => b.length - a.length)
    size -= most.pop()?.size ?? size
  }
  const stay = new Set([...games.values()].flat().map(({ path }) => path))
  for (const { path } of copiesIn(earlier)) if (!stay.has(path)) rmSync(path, { force: true })
  for (const folder of daysIn(earlier)) {
    if (readdirSync(join(earlier, folder)).length === 0) rmdirSync(join(earlier, folder))
  }
}

/** Asked of one game's copies, the newest first. */
function isWorthKeeping(): (copy: Copy) => boolean {
  const [days, weeks] = [new Set<string>(), new Set<number>()]
  return ({ day }) => {
    const week = weekOf(day)
    const stays = days.has(day) || days.size < DAYS || (!weeks.has(week) && weeks.size < WEEKS)
    if (stays) {
      days.add(day)
      weeks.add(week)
    }
    return stays
  }
}

/** Weeks begin on Mondays. */
const weekOf = (day: string) => Math.floor((Date.parse(day.slice(0, 10)) / 86_400_000 + 3) / 7)

/** The newest first. Nothing else that lies there is ours to touch. */
function copiesIn(earlier: string): Copy[] {
  return daysIn(earlier).flatMap((folder) =>
    readdirSync(join(earlier, folder))
      .filter((game) => game.endsWith('.json'))
      .map((game) => {
        const path = join(earlier, folder, game)
        return { path, game, day: folder.slice(0, 10), size: statSync(path).size }
      }),
  )
}

function daysIn(earlier: string): string[] {
  if (!existsSync(earlier)) return []
  return readdirSync(earlier)
    .filter((name) => DAY.test(name))
    .sort()
    .reverse()
}

/** On which it was saved. */
const dayOf = (copy: string) => dayAt(statSync(copy).mtime)

/** "2026-01-02", in local time. */
export function dayAt(time: Date): string {
  const two = (part: number) => String(part).padStart(2, '0')
  return `${time.getFullYear()}-${two(time.getMonth() + 1)}-${two(time.getDate())}`
}

/** A new game in an old one's place was made later. */
const isSameGame = (one: string, other: string) => madeAt(one) === madeAt(other)

/** Read from the file's beginning. No text in it can look like this line, since texts in JSON hold no line breaks. */
function madeAt(copy: string): string {
  const start = Buffer.alloc(4096)
  const file = openSync(copy, 'r')
  try {
    const read = start.toString('utf8', 0, readSync(file, start))
    return /\n "createdAt": (\d+)/.exec(read)?.[1] ?? ''
  } finally {
    closeSync(file)
  }
}
