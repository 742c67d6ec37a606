import { readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import type { Milliseconds } from '../../protocol/index.ts'

/** A file that was published: whoever builds it drops it into the downloads folder. */
export interface Published {
  name: string
  /** As the name has it. */
  version: string
  bytes: number
  built: Milliseconds
  file: string
}

/**
 * The file that was changed last, whatever its version: a build that turned out bad is taken back by publishing an
 * older one again. The pattern's first group is the version.
 */
export function newestFile(folder: string, pattern: RegExp): Published | null {
  const found = namesIn(folder).flatMap((name): Published[] => {
    const version = pattern.exec(name)?.[1]
    if (!version) return []
    const file = join(folder, name)
    const { size, mtimeMs } = statSync(file)
    return [{ name, version, bytes: size, built: mtimeMs, file }]
  })
  return found.reduce<Published | null>(
    (newest, file) => (newest && newest.built >= file.built ? newest : file),
    null,
  )
}

function namesIn(folder: string): string[] {
  try {
    return readdirSync(folder)
  } catch {
    return []
  }
}
