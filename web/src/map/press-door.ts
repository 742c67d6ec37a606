import { distance, type Point } from './viewport.ts'

/**
 * A finger may touch a token and the door that it covers, and means the one whose middle is nearer. Answers whether that
 * was the door, which is pressed then.
 */
export function pressDoor(at: Point): boolean {
  const away = (piece: Element) => {
    const { x, y, width, height } = piece.getBoundingClientRect()
    return distance(at, { x: x + width / 2, y: y + height / 2 })
  }
  const [nearest] = document
    .elementsFromPoint(at.x, at.y)
    .filter((each) => each.matches('.map-door, .token'))
    .sort((one, other) => away(one) - away(other))
  if (!(nearest instanceof HTMLElement) || !nearest.matches('.map-door')) return false
  nearest.click()
  return true
}
