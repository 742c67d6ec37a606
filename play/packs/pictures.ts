// A game system's pictures lie in a folder beside its file. An entry names one by its plain file name.
import { readFileSync, statSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { Pack } from '../../engine/types.ts'
import { identify } from '../../ground/files/image-types.ts'

const NAME = /^[A-Za-z0-9][A-Za-z0-9._-]{0,80}\.(?:png|jpe?g|gif|webp|avif|bmp)$/i
export const MAX_BYTES = 6 * 1024 * 1024

export function assetsDir(pack: Pick<Pack, 'id'> & { sourcePath: string }): string {
  return join(dirname(pack.sourcePath), `${pack.id}.assets`)
}

/** The picture and what its bytes say it is; never what its name says. */
export function assetFor(pack: Pack | null, name: string): { bytes: Buffer; type: string } | null {
  if (!pack?.sourcePath || !NAME.test(name)) return null
  const file = join(assetsDir({ id: pack.id, sourcePath: pack.sourcePath }), name)
  try {
    const about = statSync(file)
    if (!about.isFile() || about.size > MAX_BYTES) return null
    const bytes = readFileSync(file)
    const kind = identify(bytes)
    return kind && { bytes, type: kind.type }
  } catch {
    return null
  }
}
