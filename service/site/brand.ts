import { env } from 'node:process'

/** All sizes hang on rem, so that the whole page grows with the room. Every page's style begins with it. */
export const bigScreen =
  '@media (min-width: 1900px) { html { font-size: 112.5%; } }' +
  '@media (min-width: 2500px) { html { font-size: 137.5%; } }'

/** One line of plain text that says whose product this is. */
export function copyright(): string {
  return `© ${new Date().getFullYear()} ${env.QUORVELL_OPERATOR || 'Quorvell'}`
}
