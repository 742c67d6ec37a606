import { drawGlow, type Look, strokeRimmed } from './fx-palette.ts'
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
    const { look, from, to, unit } = this
    const radius = 1.2 * unit
    glowing(context, () => drawGlow(context, to.x, to.y, 2 * unit, look.glow, 0.8))
    context.lineCap = 'round'
    context.beginPath()
    context.arc(to.x, to.y, radius, 0, TURN)
    const distance = Math.hypot(to.x - from.x, to.y - from.y)
    if (distance > 2 * radius) {
      // From the rim of one token to that of the other.
      const [across, down] = [(to.x - from.x) / distance, (to.y - from.y) / distance]
      context.moveTo(from.x + across * radius, from.y + down * radius)
      context.lineTo(to.x - across * radius, to.y - down * radius)
    }
    strokeRimmed(context, look, Math.max(1, 0.1 * unit))
    context.lineCap = 'butt'
  }
}
