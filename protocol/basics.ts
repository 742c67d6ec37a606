// Small words for values that are plain text or numbers on the wire.

/** Public id of a seat, known to the whole table. */
export type SeatId = string
/** What proves that a seat is yours. Never sent to anybody else. */
export type SeatToken = string
/** Anything else gets a seat that can't be taken back. */
export const TOKEN_PATTERN = /^[A-Za-z0-9_-]{16,64}$/
export type TableId = string
/** What an address of the page takes for a table's id, in small letters. */
export const GAME_ID_PATTERN = /^[a-z0-9][a-z0-9-]{0,63}$/
/** "#rrggbb" */
export const COLOR_PATTERN = /^#[0-9a-f]{6}$/i
/** From 0 to 1 of the map's width (x) or height (y). */
export type Fraction = number
export type Feet = number
/** Since the epoch, or a length of time. */
export type Milliseconds = number

export interface Refusal {
  /** A whole sentence that says what to do next. */
  error: string
  ok?: false
}

export type Answer<T = unknown> = ({ ok: true } & T) | Refusal

export function refuse(error: string): Refusal {
  return { error }
}

export function refused(answer: unknown): answer is Refusal {
  return (
    typeof answer === 'object' &&
    answer !== null &&
    'error' in answer &&
    typeof answer.error === 'string'
  )
}

/** An address of the service that speaks JSON. */
export interface Route<Sent, Answered> {
  sent: Sent
  answered: Answered
}

export type Nothing = Record<string, never>
