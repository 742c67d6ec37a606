import type { PackFile } from '../pack-file.ts'

type Values = Readonly<Record<string, unknown>>

const ADDRESS = /^(?:https?:|data:|\/)/i

/** A picture is named by a file of the game system, or by an address that is used as it is. */
export function pictureAddress(pack: Pick<PackFile, 'id'>, { art, image }: Values): string | null {
  const name = art || image
  if (typeof name !== 'string' || name === '') return null
  if (ADDRESS.test(name)) return name
  const [id, file] = [pack.id, name].map(encodeURIComponent)
  return id ? `/api/systems/${id}/assets/${file}` : null
}
