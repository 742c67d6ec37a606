import type { Character } from './character.ts'
import type { Keyed, Scope } from './formula.ts'
import type { FieldType } from './pack.ts'

export interface SheetProblem {
  severity: 'error' | 'warning' | 'info'
  key: string | null
  message: string
}

export interface SheetResource {
  key: string
  name: string
  value: number
  max: number
  min: number
  recoverOn: string
  display: 'bar' | 'vitality' | 'dice'
  die: number | null
  error: string | null
}

export interface SheetTag {
  ref: string | null
  name: string
  group: string
  description: string
  note: string
  dice: string
  damageType: string
  diceWhen: string
  attack: number
  damage: number
  bonusTarget: string
  bonusAmount: number
  on: boolean
  diceOn: boolean
  set: Record<string, unknown> | null
}

export interface SheetRowRoll {
  key: string
  name: string
  notation: string | null
  error: string | null
}

export interface SheetRow {
  index: number
  ref: string | null
  values: Keyed<unknown>
  tags: SheetTag[]
  rolls: SheetRowRoll[]
}

export interface SheetList {
  key: string
  name: string
  rows: SheetRow[]
}

export interface SheetRider {
  key: string
  name: string
  description: string
  lists: unknown[]
  clearsAfter: string
  available: boolean
}

export interface LevelChoice {
  key: string
  name: string
  kind: 'field' | 'feat'
  catalog: string
  options: string[]
  custom: boolean
  optional: boolean
}

export interface LevelOffer {
  level: number
  max: number
  hitDie: number
  average: number
  perLevel: number
  minimum: number
  choices: LevelChoice[]
}

/** What one Hit Die heals in a rest: its roll and the bonus, and never less than the minimum. */
export interface HitDie {
  sides: number
  bonus: number
  minimum: number
}

/** The members named by the feature set's `carry` stand beside these. */
export type SheetFeature = {
  key: string
  name: string
  group: string
  level: number
  description: string
} & Record<string, unknown>

export interface FeatureGroup {
  key: string
  name: string
  hint: string
  items: SheetFeature[]
  next: SheetFeature[]
}

/** What a player is sent of a character: every number worked out, and nothing to work out others with. */
export interface PublicSheet {
  systemId: string
  systemVersion: string
  name: string
  leveling: LevelOffer | null
  hitDie: HitDie | null
  features: FeatureGroup[]
  riders: SheetRider[]
  fields: { key: string; name: string; type: FieldType; value: unknown }[]
  attributes: {
    key: string
    name: string
    value: number
    min: number | null
    max: number | null
  }[]
  derived: {
    key: string
    name: string
    formula: string
    value: number | null
    error: string | null
  }[]
  resources: SheetResource[]
  skills: {
    key: string
    name: string
    attribute: string | null
    rank: number
    proficient: boolean
    mod: number | null
  }[]
  values: Keyed<number | boolean | null>
  lists: SheetList[]
  problems: SheetProblem[]
}

/** The resolved character. `scope` is what rolls are built against and never leaves the server. */
export interface Sheet extends PublicSheet {
  scope: Scope
}

export type CharacterOverrides = Partial<
  Pick<Character, 'name' | 'fields' | 'attributes' | 'skills' | 'resources'>
>
