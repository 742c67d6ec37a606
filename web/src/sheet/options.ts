// What a game system's file says of its sheet's layout. Nobody checked it before, and a slip there must not take the
// whole sheet down.
import { isRecord } from '../../../engine/records.ts'
import type { PackFile, SectionLayout } from './pack-file.ts'

export interface Tab {
  name: string
  sections: SectionLayout[]
}

export function asList<T>(value: T[] | undefined): T[]
export function asList(value: unknown): unknown[]
export function asList(value: unknown): unknown[] {
  return Array.isArray(value) ? value : []
}

export const textOption = (value: unknown): string | undefined =>
  typeof value === 'string' && value !== '' ? value : undefined

export const keysOption = (value: unknown): string[] =>
  asList(value).filter((key) => typeof key === 'string')

export const sectionsOf = (value: unknown): SectionLayout[] => asList(value).filter(isSection)

const isSection = (value: unknown): value is SectionLayout =>
  isRecord(value) && typeof value.type === 'string'

export const tabsOf = (pack: PackFile | null): Tab[] =>
  asList(pack?.sheet?.tabs)
    .filter(isRecord)
    .map(({ name, key, sections }) => ({
      name: textOption(name) ?? textOption(key) ?? '',
      sections: sectionsOf(sections),
    }))
