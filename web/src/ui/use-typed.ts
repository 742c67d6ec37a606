import { useState } from 'react'
import { useAtClose } from './use-at-close.ts'

/**
 * The text of a box that somebody may be typing in. What is typed stays as it is until the box is left, whatever the
 * server makes of it meanwhile: it trims a name, and puts a word where none is left.
 */
export function useTyped(stored: string) {
  const [typed, setTyped] = useState<string | null>(null)
  const leave = () => setTyped(null)
  useAtClose(leave)
  return { text: typed ?? stored, typed, type: setTyped, leave }
}

export const asText = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : ''
