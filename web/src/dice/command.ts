import type { TableHandle } from '../table/handle.ts'

const ROLL = /^\/r(?:oll)?\s+(\S+)(?:\s+(.+))?$/i

/** What "/r 1d20+5 Stealth" asks for; null for words. */
export function rollCommand(text: string): { formula: string; label: string } | null {
  const [, formula, label = ''] = ROLL.exec(text) ?? []
  return formula === undefined ? null : { formula, label }
}

/** Says what somebody typed, or rolls what it asks for. */
export function sayWords(table: Pick<TableHandle, 'roll' | 'chat'>, text: string): void {
  const roll = rollCommand(text)
  if (roll) table.roll(roll.formula, roll.label, false, text)
  else table.chat(text)
}
