import { env } from 'node:process'

/** One line of plain text that says whose product this is. */
export function copyright(): string {
  return `© ${new Date().getFullYear()} ${env.QUORVELL_OPERATOR || 'Quorvell'}`
}
