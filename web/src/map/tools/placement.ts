import type { Point } from '../viewport.ts'

const RING = 0.035
const MARGIN = 0.03
/** Right, down, left, up. */
const WAYS = [
  [1, 0],
  [0, 1],
  [-1, 0],
  [0, -1],
] as const

const inside = (value: number) => Math.min(1 - MARGIN, Math.max(MARGIN, value))

/** Where the nth new token goes: on a spiral round the middle, so that none lies under another. */
export function placement(n: number): Point {
  const [x, y] = WAYS[n % 4] ?? WAYS[0]
  const ring = n === 0 ? 0 : (Math.floor(n / 4) + 1) * RING
  return { x: inside(0.5 + x * ring), y: inside(0.5 + y * ring) }
}

/** The next of these places where no token lies, such as those that an earlier opening of the tray put there. */
export function nextFree(n: number, tokens: readonly Point[]): number {
  const { x, y } = placement(n)
  const at = tokens.findIndex((token) => Math.hypot(token.x - x, token.y - y) < RING / 2)
  // None takes two places: the search ends also at the border, where they meet.
  return at < 0 ? n : nextFree(n + 1, tokens.toSpliced(at, 1))
}
