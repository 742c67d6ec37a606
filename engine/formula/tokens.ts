/*
 * Splits a formula's text into positioned tokens, left to right, and closes the list with an end
 * token placed at the text's length, so faults at the end have a position too.
 */
import { FormulaError } from './error.ts'

/** `position` is the index of the token's first character in the formula. */
export type Token = { position: number } & (
  | { type: 'number'; value: number }
  | { type: 'identifier'; value: string }
  | { type: 'punct'; value: string }
  | { type: 'end' }
)

/** One step of the text: white space, a number, a dotted name or punctuation. */
const STEP =
  /([ \t\n\r]+)|(\d+(?:\.\d*)?|\.\d+)|([A-Za-z_$][\w$]*(?:\.[A-Za-z_$][\w$]*)*)|(<=|>=|==|!=|&&|\|\||[-+*/%(),?:<>!])/y

export function tokenize(text: string): Token[] {
  const tokens: Token[] = []
  let position = 0
  while (position < text.length) {
    // The pattern is sticky: it matches exactly at `lastIndex` or not at all, so nothing is
    // skipped unseen.
    STEP.lastIndex = position
    const step = STEP.exec(text)
    if (!step) {
      // Takes a whole code point, so a surrogate pair isn't cut in half in the message.
      const character = String.fromCodePoint(text.codePointAt(position) ?? 0)
      throw new FormulaError(`unexpected character "${character}"`, position)
    }
    const [taken, , number, identifier, punct] = step
    if (number !== undefined) {
      // The pattern accepts `5.` so that it can be refused here as one bad number.
      if (number.endsWith('.')) {
        throw new FormulaError(`"${number}" is not a valid number`, position)
      }
      tokens.push({ type: 'number', value: Number(number), position })
    } else if (identifier !== undefined) {
      tokens.push({ type: 'identifier', value: identifier, position })
    } else if (punct !== undefined) {
      tokens.push({ type: 'punct', value: punct, position })
    }
    position += taken.length
  }
  tokens.push({ type: 'end', position: text.length })
  return tokens
}
