import { mkdirSync } from 'node:fs'

/**
 * For what is its person's alone. A saved game holds the codes of its seats, and by them anybody else with an account on
 * this computer could lead it.
 */
export function makeOwnFolder(folder: string): void {
  mkdirSync(folder, { recursive: true, mode: 0o700 })
}
