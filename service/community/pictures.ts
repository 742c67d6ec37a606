// The files of people's pictures, exactly as they were sent: whoever chose one shows it to everybody.
import { randomBytes } from 'node:crypto'
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { EXTENSIONS, type ImageType, identify } from '../../ground/files/image-types.ts'
import { refusalToShow } from '../../ground/files/unfolding.ts'
import type { Picture } from './records.ts'

/** No other name is ever read or deleted, so none leads to another place. */
const AVATAR_NAME = new RegExp(`^[0-9a-f]{20}\\.(?:${EXTENSIONS.join('|')})$`)

export type Pictures = ReturnType<typeof makePictures>

/** Beside the forum's file; without a folder they live in memory. */
export function makePictures(dir: string | null) {
  const folder = dir && join(dir, 'avatars')
  const memory = new Map<string, Buffer>()
  /** What each is sent as, once somebody has asked for it; null for one that nobody is sent. */
  const judged = new Map<string, ImageType | null>()

  async function drop(picture: Pick<Picture, 'file'> | null): Promise<void> {
    if (!picture || !AVATAR_NAME.test(picture.file)) return
    memory.delete(picture.file)
    judged.delete(picture.file)
    if (folder) await rm(join(folder, picture.file), { force: true })
  }

  return {
    drop,

    /** Always under a new name, so that a browser may keep what it has. */
    async keep(bytes: Buffer, { ext, type }: ImageType): Promise<Picture> {
      const picture = { file: `${randomBytes(10).toString('hex')}.${ext}`, type }
      if (folder) {
        await mkdir(folder, { recursive: true })
        try {
          await writeFile(join(folder, picture.file), bytes)
        } catch (fault) {
          await drop(picture)
          throw fault
        }
      } else memory.set(picture.file, bytes)
      return { ...picture, at: new Date().toISOString() }
    },

    /** Where a picture lies, and what it is. Null when it is missing, or unfolds to more than browsers can take. */
    async find(file: string): Promise<{ type: string; at: string | Buffer } | null> {
      if (!AVATAR_NAME.test(file)) return null
      const at = folder ? join(folder, file) : memory.get(file)
      let kind = judged.get(file)
      if (kind === undefined && at) {
        const bytes = typeof at === 'string' ? await readFile(at).catch(() => null) : at
        if (!bytes) return null
        kind = refusalToShow(bytes) ? null : identify(bytes)
        judged.set(file, kind)
      }
      return kind && at ? { type: kind.type, at } : null
    },
  }
}
