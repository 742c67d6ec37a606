/** A member of the file that holds many records. */
export interface Section {
  name: string
  form: 'list' | 'map'
}

export interface ThreadData {
  path: string
  suffix: string
  key: Uint8Array | null
  version: number | undefined
  sections: Section[]
  /** Who may replace the file: nobody does, the thread does, or the stopping server does for good. */
  turn: Int32Array
}

export const FREE = 0
export const TAKEN = 1
export const CLOSED = 2

/** Section, id and text; null for a record that is gone. */
export type Change = [section: string, id: string, text: string | null]

export interface ToThread {
  changes: Change[]
  /** False when the file holds all of it already. */
  write: boolean
}

/** What each write ended with. */
export interface FromThread {
  fault: string | null
}
