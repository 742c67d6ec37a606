import { useState } from 'react'

/**
 * The text of a box that somebody may be typing in. What is typed stays as it is until the box is left, whatever the
 * server makes of it meanwhile: it trims a name, and puts a word where none is left.
 */
export function useTyped(stored: string) {
  const [typed, setTyped] = useState<string | null>(null)
  return { text: typed ?? stored, typed, type: setTyped, leave: () => setTyped(null) }
}

export const asText = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : ''
