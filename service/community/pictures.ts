// The files of people's pictures, exactly as they were sent: whoever chose one shows it to everybody.
import { randomBytes } from 'node:crypto'
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { EXTENSIONS, type ImageType } from '../../ground/files/image-types.ts'
import type { Picture } from './records.ts'

/** No other name is ever read or deleted, so none leads to another place. */
const AVATAR_NAME = new RegExp(`^[0-9a-f]{20}\\.(?:${EXTENSIONS.join('|')})$`)

export type Pictures = ReturnType<typeof makePictures>

/** Beside the forum's file; without a folder they live in memory. */
export function makePictures(dir: string | null) {
  const folder = dir && join(dir, 'avatars')
  const memory = new Map<string, Buffer>()

  async function drop(picture: Pick<Picture, 'file'> | null): Promise<void> {
    if (!picture || !AVATAR_NAME.test(picture.file)) return
    memory.delete(picture.file)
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

    async read(file: string): Promise<Buffer | null> {
      if (!AVATAR_NAME.test(file)) return null
      if (!folder) return memory.get(file) ?? null
      return readFile(join(folder, file)).catch(() => null)
    },
  }
}
