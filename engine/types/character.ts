import type { Keyed } from './formula.ts'

/** A tag as a row stores it: a reference, a player's own tag, or a reference with changes. */
export interface StoredTag {
  ref?: string
  name?: string
  description?: string
  note?: string
  damageType?: string
  diceWhen?: string
  bonusTarget?: string
  dice?: string
  attack?: number
  damage?: number
  bonusAmount?: number
  on?: false
  diceOn?: true
}

/** Column values by column key, beside the row's own two members. Only what differs from the defaults. */
export type StoredRow = { ref?: string; tags?: StoredTag[] } & Record<string, unknown>

/** What a player typed or picked, never a worked-out number. Replaced when it changes, never altered. */
export interface Character {
  systemId: string
  systemVersion: string
  name: string
  fields: Keyed<unknown>
  attributes: Keyed<number>
  skills: Keyed<{ proficient: boolean; rank: number }>
  resources: Keyed<{ value: number }>
  lists: Keyed<StoredRow[]>
}
