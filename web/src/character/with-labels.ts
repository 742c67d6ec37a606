import { own } from '../../../engine/records.ts'
import type { PackFile } from '../sheet/pack-file.ts'

type Labels = Record<string, string> | null | undefined

/** The game system by the words this table uses for it. */
export function withLabels(pack: PackFile, labels: Labels): PackFile {
  if (!labels || Object.keys(labels).length === 0) return pack
  const renamed = <T extends { key: string; name?: string }>(entries: T[] = []) =>
    entries.map((entry) => {
      const name = own(labels, entry.key)
      return name === undefined ? entry : { ...entry, name }
    })
  return {
    ...pack,
    attributes: renamed(pack.attributes),
    derived: renamed(pack.derived),
    fields: renamed(pack.fields),
    resources: renamed(pack.resources),
    skills: renamed(pack.skills),
  }
}
