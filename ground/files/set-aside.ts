import { renameSync } from 'node:fs'
import { reasonOf } from '../input/reason.ts'

/** Puts a file that can't be read out of the way, for a person to look at. False when it stays where it is. */
export function setAside(path: string, fault: unknown): boolean {
  const aside = `${path}.unreadable-${Date.now()}`
  try {
    renameSync(path, aside)
    console.error(`  Could not read ${path}: ${reasonOf(fault)} — it was set aside as ${aside}.`)
    return true
  } catch {
    console.error(`  Could not read ${path}: ${reasonOf(fault)} — and it can’t be set aside.`)
    return false
  }
}
