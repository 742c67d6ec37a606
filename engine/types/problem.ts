export interface Problem {
  severity: 'error' | 'warning'
  file: string
  line: number
  column: number
  /** Keys and indices joined by dots; empty for the whole file. */
  path: string
  message: string
  hint?: string | undefined
}

/** What is known of a fault that never got as far as a pack: a file that can't be read, an id clash. */
export type PartialProblem = Partial<Problem> & { message: string }

export type PathStep = string | number
