// What all that is drawn of an attack has in common. Places and lengths are pixels of the map, times are seconds.
export interface Piece {
  /** Moves it on, and answers whether anything of it is left. */
  update(seconds: number): boolean
  draw(context: CanvasRenderingContext2D): void
}

export interface Point {
  x: number
  y: number
}

export interface Measure {
  /** What every length of an effect is a multiple of. */
  unit: number
  /** Fewer sparks, shorter trails. */
  light: boolean
}

export const TURN = Math.PI * 2

/** How far something has come in its time, from 0 to 1. */
export const progress = (age: number, life: number) => Math.min(1, Math.max(0, age / life))

/** Fast at first, then slower. */
export const ease = (t: number) => 1 - (1 - t) ** 2

/** Draws so that light adds up to more light. */
export function glowing(context: CanvasRenderingContext2D, draw: () => void): void {
  context.globalCompositeOperation = 'lighter'
  draw()
  context.globalCompositeOperation = 'source-over'
}
