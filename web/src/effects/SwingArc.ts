import { fxPalette } from './fxPalette.ts'
import { ImpactFlash } from './ImpactFlash.ts'
import { ease, glowing, type Measure, type Piece, type Point, progress } from './piece.ts'

const LIFE = 0.32
const SWEEP = Math.PI * 0.9
/** In units: further off, a blade meets nothing. */
const REACH = 3.2
const UP_AND_RIGHT = -Math.PI / 4

/** A blade's way through the air, and the spark where it strikes. */
export class SwingArc implements Piece {
  private readonly from: Point
  private readonly unit: number
  private readonly start: number
  /** What it strikes, until it does. */
  private strike: ImpactFlash | null = null
  private hit: ImpactFlash | null = null
  private age = 0

  constructor(from: Point, to: Point | null, measure: Measure) {
    const { unit } = measure
    const heading = to ? Math.atan2(to.y - from.y, to.x - from.x) : UP_AND_RIGHT
    this.from = from
    this.unit = unit
    this.start = heading - SWEEP / 2
    if (to && Math.hypot(to.x - from.x, to.y - from.y) < REACH * unit) {
      this.strike = new ImpactFlash(fxPalette.swing, to, { ...measure, unit: unit * 0.6 })
    }
  }

  update(seconds: number): boolean {
    this.age += seconds
    if (this.hit && !this.hit.update(seconds)) this.hit = null
    if (this.strike && this.age > LIFE * 0.55) {
      this.hit = this.strike
      this.strike = null
    }
    return this.age <= LIFE || this.hit !== null
  }

  draw(context: CanvasRenderingContext2D): void {
    this.hit?.draw(context)
    const t = progress(this.age, LIFE)
    if (t === 1) return
    const { x, y } = this.from
    const edge = this.start + SWEEP * ease(t)
    const arc = (colour: string, width: number, length: number) => {
      context.strokeStyle = colour
      context.lineWidth = width
      context.beginPath()
      const tail = Math.max(this.start, edge - length * SWEEP)
      context.arc(x, y, this.unit * 1.15, tail, edge)
      context.stroke()
    }
    glowing(context, () => {
      context.globalAlpha = 1 - 0.6 * t
      context.lineCap = 'round'
      arc(fxPalette.swing.glow, Math.max(2, this.unit * 0.28), 0.45)
      arc(fxPalette.swing.core, Math.max(1, this.unit * 0.1), 0.3)
      context.lineCap = 'butt'
      context.globalAlpha = 1
    })
  }
}
