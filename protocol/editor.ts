// The system editor's addresses, and others that answer only the computer that hosts the games.
import type { Character } from '../engine/types.ts'
import type { Milliseconds, Route } from './basics.ts'
import type { SeatSheet } from './people.ts'
import type { GameRecord } from './room.ts'

/** Carries the key without which nobody changes game systems. */
export const EDITOR_KEY_HEADER = 'x-editor-key'

/** An address from which the page takes that key. What follows the # is never sent. */
export const withEditorKey = (address: string, key: string) =>
  `${address.replace(/#.*/, '')}#editor=${key}`

/** Of an address's end. */
export const editorKeyIn = (hash: string): string | null =>
  /^#editor=([\w-]+)$/.exec(hash)?.[1] ?? null

/** Of a game system that somebody makes. */
export const MAX_SYSTEM_NAME = 80

/** A game system as its file has it: whatever members somebody wrote. */
export type PackDraft = Record<string, unknown>

export interface PackListItem {
  file: string
  source: 'yours' | 'built-in'
  /** Null when the file can't be read. */
  id: string | null
  name: string
  readable: boolean
}

export interface DraftProblem {
  /** Dotted, such as "derived.2.formula"; empty for the whole. */
  path: string
  severity: 'error' | 'warning'
  message: string
  hint?: string | null
}

export type Verdict =
  | { ok: false; problems: DraftProblem[] }
  | { ok: true; problems: DraftProblem[]; sheet: SeatSheet; character: Character }

interface Ok {
  ok: true
}

export interface EditorReads {
  '/api/editor/allowed': { allowed: boolean; functions: readonly string[] }
  '/api/editor/packs': { yours: PackListItem[]; builtIn: PackListItem[] }
  '/api/editor/pack/:id': { pack: PackDraft }
  /** Every game that lies on this computer, after as many as everybody finds `listed`. */
  '/api/editor/games': { games: GameRecord[]; listed: number }
}

export interface EditorPosts {
  '/api/editor/check': Route<{ pack: PackDraft; character: Character | null }, Verdict>
  '/api/editor/save': Route<
    /** `was`: the mark of what the draft was made from. Without one it replaces whatever is there. */
    { pack: PackDraft; originalId: string; was?: string },
    Ok & { savedAt: Milliseconds; problems: DraftProblem[] }
  >
  '/api/editor/new': Route<{ name: string; pool: boolean }, Ok & { id: string }>
  '/api/editor/copy': Route<{ id: string }, Ok & { id: string }>
  /** `code`: of the seat that this browser would sit down on. */
  '/api/editor/seat': Route<{ id: string; name: string; code: string }, Ok>
}

/** By which two games are told apart without sending either. Nobody has a reason to forge one. */
export function markOf(pack: unknown): string {
  const json = JSON.stringify(pack)
  let sum = 0
  for (let at = 0; at < json.length; at++) sum = Math.imul(sum ^ json.charCodeAt(at), 0x01000193)
  return `${json.length} ${sum}`
}
