import { mkdirSync, mkdtempSync, rmdirSync } from 'node:fs'
import { join } from 'node:path'
import { giveUp } from './give-up.ts'

/** A server that can't keep anything must not seem to: it stops before anybody sits down. */
export async function requireWritable(folder: string): Promise<void> {
  try {
    mkdirSync(folder, { recursive: true })
    // Tried, because permissions alone don't tell: the disk may be full or the folder locked.
    rmdirSync(mkdtempSync(join(folder, '.writable-')))
  } catch {
    await giveUp(
      `Games can’t be saved in ${folder}: make that folder writable, or name another one in QUORVELL_DATA.`,
    )
  }
}
