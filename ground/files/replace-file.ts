import { renameSync, rmSync, writeFileSync } from 'node:fs'

export interface Replacing {
  /** What the unfinished file's name ends with. */
  suffix?: string
  mode?: number
}

/** An atomic write: whoever reads the file finds the old one or the new one, never half of each. */
export function replaceFile(
  file: string,
  content: string | Uint8Array,
  { suffix = '.tmp', mode }: Replacing = {},
): void {
  const unfinished = file + suffix
  try {
    // On the disk before it takes the old file's place, or a power cut could leave an empty one.
    writeFileSync(unfinished, content, { flush: true, ...(mode !== undefined && { mode }) })
    renameSync(unfinished, file)
  } catch (fault) {
    // On a full disk, what was written of it would be in the way of everything else.
    rmSync(unfinished, { force: true })
    throw fault
  }
}
