// How a sheet's values read: their names as this table uses them, and numbers as players write them.
import type { Character } from '../../../engine/types.ts'
import type { ShareRef } from '../../../protocol/index.ts'
import type { PackFieldFile, PackFile, PackListFile } from './packFile.ts'

const NONE = '—'

export function fieldOf(pack: PackFile, key: unknown): PackFieldFile | undefined {
  return pack.fields?.find((field) => field.key === key)
}

/** What the table calls a value; its key where the game system has no word for it. */
export function labelOf(pack: PackFile, key: string): string {
  for (const entries of [pack.derived, pack.fields, pack.attributes, pack.resources]) {
    const entry = entries?.find((each) => each.key === key)
    if (entry) return entry.name || key
  }
  return key
}

/** With a sign of its own, also before zero. */
export function formatModifier(value: unknown): string {
  if (typeof value !== 'number' || Number.isNaN(value)) return NONE
  return value < 0 ? `−${Math.abs(value)}` : `+${value}`
}

export function displayValue(pack: PackFile, key: string, value: unknown): string {
  const derived = pack.derived?.find((each) => each.key === key)
  if (derived?.format === 'modifier') return formatModifier(value)
  return String(value ?? NONE)
}

/** What a catalog is filtered by when it opens: a list of spells starts with those of the character's class. */
export function pickerStartFilters(
  pack: PackFile,
  character: Character,
  filters: PackListFile['filters'],
): Record<string, string> {
  const start: Record<string, string> = {}
  for (const filter of filters ?? []) {
    if (typeof filter === 'string' || filter.from === undefined) continue
    const value = character.fields[filter.from]
    if (value === undefined || value === null || value === '') continue
    const field = fieldOf(pack, filter.from)
    const chosen = field?.type === 'choice' ? entryOf(pack, field.catalog, value) : undefined
    start[filter.key] = String(chosen?.name ?? value)
  }
  return start
}

export function entryOf(pack: PackFile, catalog: string | undefined, key: unknown) {
  if (catalog === undefined || !pack.catalogs || !Object.hasOwn(pack.catalogs, catalog)) {
    return undefined
  }
  return pack.catalogs[catalog]?.find((entry) => entry.key === key)
}

/** A row of the character has its place in the list; an entry of a catalog has none. */
export interface Shareable {
  index?: number
  values: Record<string, unknown>
}

/** For each row or entry of a list, what shares it into the chat; nothing where there is no chat. */
export function shareCallback(
  share: ((ref: ShareRef) => Promise<unknown>) | null,
  list: PackListFile | undefined,
): (entry: Shareable | null | undefined) => (() => Promise<unknown>) | undefined {
  return (entry) => {
    if (!share || !list || !entry) return undefined
    const { index, values } = entry
    return () =>
      share(
        index === undefined
          ? { kind: 'catalog', list: list.key, name: String(values.name ?? '') }
          : { kind: 'row', list: list.key, index },
      )
  }
}

export function asList(value: unknown): unknown[] {
  return Array.isArray(value) ? value : []
}
