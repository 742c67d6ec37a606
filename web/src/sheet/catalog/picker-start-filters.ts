import type { Character } from '../../../../engine/types.ts'
import { entryOf, fieldOf } from '../labels.ts'
import { asList } from '../options.ts'
import type { PackFile, PackListFile } from '../pack-file.ts'

/** What a catalog is filtered by when it opens: a list of spells starts with those of the character's class. */
export function pickerStartFilters(
  pack: PackFile,
  character: Character,
  filters: PackListFile['filters'],
): Record<string, string> {
  const start: Record<string, string> = {}
  for (const filter of asList(filters)) {
    if (typeof filter === 'string' || filter.from === undefined) continue
    const value = character.fields[filter.from]
    if (value === undefined || value === null || value === '') continue
    const field = fieldOf(pack, filter.from)
    const chosen = field?.type === 'choice' ? entryOf(pack, field.catalog, value) : undefined
    start[filter.key] = String(chosen?.name ?? value)
  }
  return start
}
