// A game system as its file has it and the page draws from it. The page never works out a formula.
import type { ColumnType, FieldType } from '../../../engine/types.ts'

export interface PackEntry extends Record<string, unknown> {
  key: string
  name?: string
  group?: string
  description?: string
}

export interface PackColumn {
  key: string
  name?: string
  type?: ColumnType
  options?: string[]
  default?: unknown
  min?: number
  max?: number
  long?: boolean
}

export interface PackListRoll {
  key: string
  name?: string
  attack?: boolean
  damage?: boolean
  heal?: boolean
  when?: string
  showWhen?: { column: string; is: unknown[] }
  suffix?: string
  /** Dice of a second kind, and the column that says which. */
  also?: { type?: string }
}

export interface PackListFile {
  key: string
  name?: string
  catalog?: string
  maxRows?: number
  columns: PackColumn[]
  rolls?: PackListRoll[]
  sortBy?: string[]
  quickToggle?: string
  groupBy?: string
  groupLabels?: Record<string, string>
  groupOther?: string
  rowSwitch?: { column: string; needs?: string; off: unknown; on: unknown; name?: string }
  counter?: { column: string; max?: string; when?: string; name?: string }
  summary?: { column: string; prefix?: string; suffix?: string; skip?: unknown; format?: string }[]
  picker?: string[]
  filters?: (string | { key: string; name?: string; split?: string; from?: string })[]
  variants?: { prop: string; name?: string; hint?: string }
  cardSkip?: string[]
  detail?: string[]
  casting?: { levelColumn?: string; slotPrefix?: string; pactSlots?: string; pactLevel?: string }
  tags?: { catalog: string; max?: number; bonusTargets?: string[] }
}

export interface PackFieldFile {
  key: string
  name?: string
  type?: FieldType
  min?: number
  max?: number
  options?: string[]
  catalog?: string
  description?: string
}

/** One part of a sheet's layout. Its type says which members it has beside these. */
export interface SectionLayout extends Record<string, unknown> {
  type: string
  name?: string
  of?: SectionLayout[]
  /** Shows only some rows of a list. */
  only?: unknown
  /** For a catalog, in place of its list's `picker` and `filters`. */
  preview?: string[]
  filters?: PackListFile['filters']
}

export interface SheetTab {
  key?: string
  name?: string
  sections?: SectionLayout[]
}

export interface PackFile {
  id: string
  name: string
  attribution?: string
  attributes?: {
    key: string
    name?: string
    min?: number
    max?: number
    default?: number
    description?: string
  }[]
  fields?: PackFieldFile[]
  derived?: {
    key: string
    name?: string
    formula?: string
    format?: string
    outOf?: string
    display?: string
  }[]
  resources?: { key: string; name?: string; start?: 'full' | number }[]
  skills?: { key: string; name?: string; attribute?: string; description?: string }[]
  skillLevels?: { name?: string; proficient?: boolean; rank?: number }[]
  skillFormat?: string
  rollTemplates?: { key: string; name?: string; appliesTo?: unknown }[]
  catalogs?: Record<string, PackEntry[]>
  currency?: {
    name?: string
    denominations?: { field: string; short?: string; name?: string; worth: number }[]
  }
  lists?: PackListFile[]
  builder?: { steps?: Record<string, unknown>[] }
  sheet?: { tabs?: SheetTab[] }
  leveling?: {
    hitDie?: string | number
    list?: string
    perLevel?: string | number
    choices?: { field?: string; match?: Record<string, string> }[]
  }
  rests?: {
    hitDice?: { resource: string; heals: string; bonus?: string | number; minimum?: number }
  }
  experience?: { field?: string }
  combat?: Record<string, unknown>
  party?: {
    subtitle?: string[]
    resources?: string[]
    stats?: { stat: string; showIf?: string }[]
  }
}
