const ROLL = /^\/r(?:oll)?\s+(\S+)(?:\s+(.+))?$/i

/** What "/r 1d20+5 Stealth" asks for; null for words. */
export function rollCommand(text: string): { formula: string; label: string } | null {
  const [, formula, label = ''] = ROLL.exec(text) ?? []
  return formula === undefined ? null : { formula, label }
}
