/** The one way a formula fails, whatever its text or its scope. */
export class FormulaError extends Error {
  override readonly name = 'FormulaError'
  /** The index in the formula's text that the error points at, if it points at anything. */
  readonly position: number | null

  constructor(message: string, position: number | null = null) {
    super(message)
    this.position = position
  }
}
