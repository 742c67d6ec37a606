// How a sheet's values read: their names as this table uses them, and numbers as players write them.
import { own } from '../../../engine/records.ts'
import type { PackEntry, PackFieldFile, PackFile } from './pack-file.ts'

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

/** The ability whose modifier a formula adds, as the table calls it: "mightMod + talents.health" is Might. */
export function abilityIn(pack: PackFile, formula: unknown): string | undefined {
  const names: readonly string[] = String(formula).match(/[\w.]+/g) ?? []
  const ability = pack.attributes?.find(
    ({ key }) => names.includes(`${key}Mod`) || names.includes(key),
  )
  return ability && (ability.name || ability.key)
}

/** " + 3", " − 1", or nothing. */
export function addedBonus(bonus: number): string {
  return bonus === 0 ? '' : ` ${bonus > 0 ? '+' : '−'} ${Math.abs(bonus)}`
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

const NO_ENTRIES: readonly PackEntry[] = []

export function catalogOf(pack: PackFile, name: string | undefined): readonly PackEntry[] {
  return own(pack.catalogs ?? {}, name ?? '') ?? NO_ENTRIES
}

export function entryOf(pack: PackFile, catalog: string | undefined, key: unknown) {
  return catalogOf(pack, catalog).find((entry) => entry.key === key)
}
