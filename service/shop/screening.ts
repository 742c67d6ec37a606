// Nothing calls this yet: a look at what somebody offers for sale, before it is. It finds the obvious case, a
// commercial rulebook pasted in, and no more than that: whoever wants to get past it will. It flags and never accuses.
// What it found is for the people who then read the item, and is never shown to whoever sent it.
import { typedText } from '../../ground/input/read.ts'

/** What somebody may say of where their item came from. */
export const RIGHTS = {
  mine: 'I wrote it',
  open: 'It is openly licensed (CC-BY, ORC, OGL…)',
  licensed: 'I have the rights holder’s permission',
} as const

/**
 * Phrases of commercial books and of rights notices, which next to nobody writes into a world of their own. Ordinary
 * words of fantasy don't belong here, or everybody would be flagged.
 */
export const MARKERS: readonly { pattern: RegExp; what: string }[] = [
  { pattern: /\bwizards of the coast\b/i, what: 'names a publisher' },
  { pattern: /\bplayer'?s handbook\b/i, what: 'names a commercial book' },
  { pattern: /\bdungeon master'?s guide\b/i, what: 'names a commercial book' },
  { pattern: /\bmonster manual\b/i, what: 'names a commercial book' },
  {
    pattern: /\bxanathar'?s|tasha'?s|volo'?s|mordenkainen'?s\b/i,
    what: 'names a commercial book',
  },
  { pattern: /\bpaizo\b|\bpathfinder\b/i, what: 'names a publisher or its line' },
  { pattern: /\ball rights reserved\b/i, what: "carries somebody's copyright notice" },
  { pattern: /(?:©|\(c\))\s*\d{4}/i, what: 'carries a copyright line' },
  {
    pattern: /\bpage \d{2,3} of \d{2,3}\b/i,
    what: 'looks like a page out of a scanned book',
  },
  { pattern: /\bthis (?:book|product) is protected\b/i, what: 'carries a rights notice' },
]

/** A flag quotes the words it found and no more: a queue full of copied pages would itself be a copy. */
const MAX_FOUND = 60

export interface Offered {
  name?: string
  description?: string
  text?: string
}

export interface Flag {
  what: string
  found: string
  /** Openly licensed rules are quoted everywhere, and rightly. */
  weak: boolean
}

export interface Screened {
  ok: boolean
  /** Sentences for whoever sent it. Only a question left open refuses, never what was written. */
  refusals: string[]
  flags: Flag[]
  /** Somebody reads it before it goes on sale. */
  needsReview: boolean
  why: string | null
}

/** `agreed` is whether the seller terms were accepted for this very item. */
export function screen(
  { name, description, text }: Offered = {},
  { rights, agreed }: { rights?: unknown; agreed?: unknown } = {},
): Screened {
  const refusals: string[] = []
  if (!Object.hasOwn(RIGHTS, typedText(rights))) {
    refusals.push('Say where this came from: your own work, openly licensed, or licensed to you.')
  }
  if (agreed !== true) {
    refusals.push('Accept the seller terms for this item before uploading it.')
  }
  const prose = [name, description, text].filter(Boolean).join('\n')
  const weak = rights === 'open'
  const flags = MARKERS.flatMap(({ pattern, what }) => {
    const found = pattern.exec(prose)?.[0]
    return found ? [{ what, found: found.slice(0, MAX_FOUND), weak }] : []
  })
  const reasons = flags.filter((flag) => !flag.weak).map(({ what }) => what)
  return {
    ok: refusals.length === 0,
    refusals,
    flags,
    needsReview: reasons.length > 0,
    why: reasons.join('; ') || null,
  }
}
