/** What the facts' one line on a feature leaves out for somebody who plays it. */
export interface Note {
  /** What using it costs, when the line doesn't begin with it. */
  cost?: string
  /** The pool that its uses are counted in. */
  pool?: string
  /** The line in full, where the facts only hint at what to do. */
  text?: string
  /** A part of it with uses of its own, which stands as a line of its own. */
  apart?: Note & { name: string }
}

/** Notes by feature name, for each class, subclass or species. */
export type Notes = Record<string, Record<string, Note>>

/** Told by every class that has it. */
export const EXPERTISE =
  'Expertise in two skills you are good at: press the mark beside them on the Checks tab.'

/** The dice know nothing of it. */
export const EVASION =
  'Dex saves for half: none on success, half on failure. Heal what landed by hand: all of it on a success, else half.'

export const ACTION = 'Action'
export const BONUS = 'Bonus Action'
export const REACTION = 'Reaction'
export const WITH_ATTACK = 'With an attack'
export const WITH_HIT = 'With a hit'
export const FREE = 'Free'
