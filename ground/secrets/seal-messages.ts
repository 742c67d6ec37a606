/** A member of the file that holds many records. */
export interface Section {
  name: string
  form: 'list' | 'map'
}

export interface ThreadData {
  path: string
  suffix: string
  key: Uint8Array | null
  version: number
  sections: Section[]
  /** Who may replace the file: nobody does, the thread does, or the stopping server does for good. */
  turn: Int32Array
}

export const FREE = 0
export const TAKEN = 1
export const CLOSED = 2

export interface ToThread {
  /** Section, id and text; null for a record that is gone. */
  changes: [section: string, id: string, text: string | null][]
  write: number
}

export interface FromThread {
  write: number
  fault: string | null
}
