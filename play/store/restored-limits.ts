// What a backup may bring. All that the program writes into one fits, and comes back. A file made by hand could unfold
// from a few megabytes to gigabytes, or hold up everybody at the server with each change of its table.
import { own } from '../../engine/records.ts'
import { isRecord, type Untrusted } from '../../ground/input/read.ts'
import { MAX_LABEL, MAX_LABELS } from '../../protocol/index.ts'
import { MAX_EFFECTS } from '../encounter/effects.ts'
import { MAX_LIGHTS } from '../map/lights.ts'
import { MAX_SCENES } from '../map/scenes.ts'
import { MAX_STAIRS } from '../map/stairs.ts'
import { MAX_TOKENS } from '../map/tokens.ts'
import { MAX_WALLS } from '../map/walls.ts'
import { MAX_LOOT } from '../pot/pot.ts'
import { MAX_STOCK } from '../pot/shop.ts'
import { LONGEST_LINE } from '../tables/announce.ts'
import { MAX_OPEN_SEATS } from '../tables/room.ts'

interface Limit {
  /** Things in the list, or members of the record. */
  most: number
  /** Characters that stand right on one of them, not in what it holds in turn. */
  words: number
  /** What they are called, for whoever misses some. */
  what: string
}

/** More than names, notes and ids need. */
const FEW_WORDS = 600
const LONGEST_KEY = 200
/** More than an incoming message may hold, and so more than anybody could have written. */
const ANY_WORDS = 1_000_000

const few = (most: number, what: string): Limit => ({ most, words: FEW_WORDS, what })

/** By the name of the list or the record. */
const LIMITS: Record<string, Limit> = {
  seats: few(MAX_OPEN_SEATS, 'seats'),
  setAside: few(MAX_OPEN_SEATS, 'seats'),
  map: few(20, 'maps'),
  scenes: few(MAX_SCENES, 'maps'),
  walls: few(MAX_WALLS, 'walls'),
  lights: few(MAX_LIGHTS, 'lights'),
  // Stairs may bring those of every map to one.
  tokens: few(MAX_SCENES * MAX_TOKENS, 'tokens'),
  stairs: few(MAX_STAIRS, 'stairs'),
  effects: few(MAX_EFFECTS, 'effects'),
  loot: few(MAX_LOOT, 'loot'),
  stock: few(MAX_STOCK, 'goods'),
  labels: { most: MAX_LABELS, words: MAX_LABEL, what: 'names for things' },
  // The oldest go by themselves, as the table is saved.
  log: { most: 10_000, words: LONGEST_LINE + FEW_WORDS, what: 'lines of the log' },
  // Games of older versions may hold larger fights than play allows.
  combatants: few(3000, 'creatures in the fight'),
  // Play limits only their length in all: no more than these fit into a file that the program writes.
  customMonsters: few(15_000, 'creatures of its own'),
  shared: few(10_000, 'lent things'),
}

/** Within a seat. A game system calls the lists of its sheets what it likes. */
const IN_SEATS: typeof LIMITS = {
  portrait: few(20, 'portraits'),
  // Those of one row are compared with each other.
  tags: { most: 200, words: ANY_WORDS, what: 'tags' },
}

/** No sheet has a longer list, and no game system as many of anything else. */
const ANY_OTHER: Limit = { most: 10_000, words: ANY_WORDS, what: 'entries of its sheets' }
const DEEPEST = 12

/**
 * Of all things in the file, however small. One that the program wrote has no room for as many. They stay in memory with
 * the table, and one address may bring back twenty an hour.
 */
const MOST_IN_ALL = 300_000
/** What lies on the table is in the file twice: its map has them too. */
const MOST_TOKENS = 2 * MAX_SCENES * MAX_TOKENS

/** `cut` names what was too much, in words. */
export function cutToLimits(table: Untrusted): { table: Untrusted; cut: string[] } {
  const cut = new Set<string>()
  let things = MOST_IN_ALL
  let tokens = MOST_TOKENS

  function trim(value: unknown, name: string, limits: typeof LIMITS, depth: number): unknown {
    if (typeof value !== 'object' || value === null) return value
    const limit = own(limits, name) ?? ANY_OTHER
    const { most, words, what } = limit
    const hasRoom = () => things-- > 0 && (limit !== LIMITS.tokens || tokens-- > 0)
    const fits = (each: unknown) =>
      depth < DEEPEST && wordsOf(each) <= words && (typeof each !== 'object' || hasRoom())
    const within = name === 'seats' || name === 'setAside' ? IN_SEATS : limits
    if (Array.isArray(value)) {
      // Of the log the newest.
      const kept = (name === 'log' ? value.slice(-most) : value.slice(0, most)).filter(fits)
      if (kept.length < value.length) cut.add(what)
      return kept.map((each) => trim(each, '', within, depth + 1))
    }
    const kept = Object.entries(value).filter(([key, each], place) => {
      const isKept = place < most && key.length <= LONGEST_KEY && fits(each)
      if (!isKept) cut.add(own(within, key)?.what ?? what)
      return isKept
    })
    return Object.fromEntries(kept.map(([key, each]) => [key, trim(each, key, within, depth + 1)]))
  }

  const whole = trim(table, '', LIMITS, 0)
  return { table: isRecord(whole) ? whole : {}, cut: [...cut] }
}

/** Characters that stand right on a thing. */
function wordsOf(value: unknown): number {
  if (typeof value === 'string') return value.length
  if (!isRecord(value)) return 0
  let words = 0
  for (const key in value) {
    const each = value[key]
    words += key.length + (typeof each === 'string' ? each.length : 0)
  }
  return words
}
