import { own } from '../../../engine/records.ts'
import type { SeatSheet } from '../../../protocol/index.ts'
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

/** The server names pools and skills by the game system's own words; here they go by those of `pack`. */
export function sheetInWordsOf(pack: PackFile, sheet: SeatSheet): SeatSheet {
  const named = <T extends { key: string; name: string }>(
    entries: T[],
    words: { key: string; name?: string }[] = [],
  ) =>
    entries.map((entry) => {
      const name = words.find(({ key }) => key === entry.key)?.name
      return name ? { ...entry, name } : entry
    })
  return {
    ...sheet,
    resources: named(sheet.resources, pack.resources),
    skills: named(sheet.skills, pack.skills),
  }
}
