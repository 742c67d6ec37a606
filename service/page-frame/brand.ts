// The product's own words, for every page that the server writes.
import { env } from 'node:process'

export const TAGLINE = 'Tabletop roleplaying, hosted by you'

export const WHAT_WE_ARE =
  'A virtual tabletop that runs on your own computer: maps you see only as far as your character does, sheets that do the arithmetic, and dice nobody can fudge.'

/** All sizes hang on rem, so that the whole page grows with the room. Every page's style begins with it. */
export const bigScreen =
  '@media (min-width: 1900px) { html { font-size: 112.5%; } }' +
  '@media (min-width: 2500px) { html { font-size: 137.5%; } }'

/** Whoever runs the service. Asked each time, because a settings file may name them after the start has begun. */
export function operator(): string | null {
  return (env.QUORVELL_OPERATOR || process.env.QUORVELL_BUILT_BY)?.trim() || null
}

/** One line of plain text that says whose product this is. */
export function copyright(): string {
  return `© ${new Date().getFullYear()} ${operator() ?? 'Quorvell'}`
}
