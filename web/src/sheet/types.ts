// What every piece of a character sheet is given. A sheet is also drawn for a GM who edits somebody else's, and
// where no table is connected at all, so a section asks for nothing beyond this.
import { createContext, useContext } from 'react'
import type { Character } from '../../../engine/types.ts'
import type { PayloadOf, RollTarget, SeatSheet, ShareRef } from '../../../protocol/index.ts'
import type { Asked, CharacterAction, TableHandle } from '../table/handle.ts'
import type { PackFile, SectionLayout } from './pack-file.ts'

/** What a sheet asks of its table. A preview has no table, and answers in its place. */
export type SheetTable = Pick<
  TableHandle,
  | 'use'
  | 'subscribe'
  | 'rollCharacter'
  | 'rollAbilityScores'
  | 'characterAction'
  | 'addEffectToSelf'
  | 'removeEffect'
>

/** What drives a sheet panel: one's own character, a GM's edit, or a preview. */
export interface SheetState {
  pack: PackFile | null
  /** What the player typed. Inputs show it at once. */
  character: Character | null
  /** What the server worked out of it. Only an answer or a push changes it. */
  sheet: SeatSheet | null
  error: string
  /** Changes a copy, shows it at once and saves it a moment after the last change. */
  update(change: (character: Character) => void): void
  /** Takes a whole new character and saves it at once. */
  replace(character: Character): void
}

export interface Riders {
  active: string[]
  toggle(key: string): void
}

export interface SheetContext {
  pack: PackFile
  sheet: SeatSheet
  character: Character
  update: SheetState['update']
  roll(target: RollTarget): void
  riders: Riders
  act<A extends CharacterAction>(
    action: A,
    payload: PayloadOf<`character:${A}`>,
  ): Asked<`character:${A}`>
}

export interface SectionProps extends SheetContext {
  section: SectionLayout
}

/** A row or feature of the own sheet that a link in the chat leads to. */
export type FocusTarget =
  { kind: 'row'; list: string; index: number } | { kind: 'feature'; set: string; key: string }

export interface FocusValue {
  /** Shares a card into the chat; absent where there is no table. */
  share: ((ref: ShareRef) => Promise<unknown>) | null
  focus: FocusTarget | null
  clearFocus(): void
}

export const FocusContext = createContext<FocusValue>({
  share: null,
  focus: null,
  clearFocus() {},
})

export const useFocus = () => useContext(FocusContext)
