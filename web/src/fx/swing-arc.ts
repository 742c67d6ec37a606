import { fxPalette } from './fx-palette.ts'
import { ImpactFlash } from './impact-flash.ts'
import { ease, glowing, type Measure, type Piece, type Point, progress } from './piece.ts'

const LIFE = 0.32
const SWEEP = Math.PI * 0.9
/** Straight pieces that a bent edge is drawn of. */
const FACETS = 16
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

  constructor(from: Point, to: Point | null, meets: boolean, measure: Measure) {
    const { unit } = measure
    const heading = to ? Math.atan2(to.y - from.y, to.x - from.x) : UP_AND_RIGHT
    this.from = from
    this.unit = unit
    this.start = heading - SWEEP / 2
    if (to && meets) {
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
    const { unit } = this
    const edge = this.start + SWEEP * ease(t)
    const blade = (colour: string, width: number, length: number) => {
      context.fillStyle = colour
      this.traceBlade(context, Math.max(this.start, edge - length * SWEEP), edge, width)
      context.fill()
    }
    context.globalAlpha = 1 - 0.6 * t
    // Its rim, or a white blade would be lost on a light map.
    blade(fxPalette.swing.edge, 0.5 * unit + 3, 0.8)
    glowing(context, () => {
      blade(fxPalette.swing.glow, 0.5 * unit, 0.78)
      blade(fxPalette.swing.core, 0.25 * unit, 0.55)
    })
    context.globalAlpha = 1
  }

  /** An arc that is pointed at both ends, and widest near its front. */
  private traceBlade(
    context: CanvasRenderingContext2D,
    tail: number,
    edge: number,
    width: number,
  ): void {
    const { x, y } = this.from
    const side = (sign: 1 | -1, share: number) => {
      const angle = tail + (edge - tail) * share
      const radius = this.unit * 1.15 + (sign * width * Math.sin(Math.PI * share ** 2)) / 2
      context.lineTo(x + Math.cos(angle) * radius, y + Math.sin(angle) * radius)
    }
    context.beginPath()
    for (let k = 0; k <= FACETS; k++) side(1, k / FACETS)
    for (let k = FACETS; k >= 0; k--) side(-1, k / FACETS)
  }
}
