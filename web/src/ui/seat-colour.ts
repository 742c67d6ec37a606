import type { CSSProperties } from 'react'

/** Offered to players in this order. */
export const seatColours = [
  '#d4a932',
  '#e0703c',
  '#d9534f',
  '#c65fa8',
  '#8e6fe0',
  '#4f8fe0',
  '#3fb1a8',
  '#5fb86a',
]

const DARK_TEXT = '#15121c'

/** Dark or white, whichever reads on a seat's colour. */
export function contrastColour(colour: string): string {
  const hex = /^#([0-9a-f]{2})([0-9a-f]{2})([0-9a-f]{2})$/i.exec(colour)
  if (!hex) return '#fff'
  const [red = 0, green = 0, blue = 0] = hex.slice(1).map((part) => Number.parseInt(part, 16))
  return 0.299 * red + 0.587 * green + 0.114 * blue > 150 ? DARK_TEXT : '#fff'
}

/** For the class "seat-name": the seat's colour as text that reads in both themes. */
export function seatStyle(colour: string): CSSProperties {
  return { '--seat': colour } as CSSProperties
}
