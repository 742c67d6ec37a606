import { drawGlow, type Look } from './fxPalette.ts'
import { glowing, type Piece, type Point, TURN } from './piece.ts'

const LIFE = 0.7

/** An attack for those who want nothing to move: who strikes whom lights up, and is gone again. */
export class StillMark implements Piece {
  private readonly look: Look
  private readonly from: Point
  private readonly to: Point
  private readonly unit: number
  private age = 0

  constructor(look: Look, from: Point, to: Point, unit: number) {
    this.look = look
    this.from = from
    this.to = to
    this.unit = unit
  }

  update(seconds: number): boolean {
    this.age += seconds
    return this.age <= LIFE
  }

  draw(context: CanvasRenderingContext2D): void {
    const { core, glow, edge } = this.look
    const { from, to, unit } = this
    glowing(context, () => {
      drawGlow(context, to.x, to.y, 2 * unit, glow, 0.8)
      context.lineCap = 'round'
      for (const [colour, width] of [
        [edge, 0.24],
        [core, 0.08],
      ] as const) {
        context.strokeStyle = colour
        context.lineWidth = Math.max(1, width * unit)
        context.beginPath()
        context.moveTo(from.x, from.y)
        context.lineTo(to.x, to.y)
        context.moveTo(to.x + 1.2 * unit, to.y)
        context.arc(to.x, to.y, 1.2 * unit, 0, TURN)
        context.stroke()
      }
      context.lineCap = 'butt'
    })
  }
}
