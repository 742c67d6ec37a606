import { drawGlow, fxPalette, strokeRimmed } from './fx-palette.ts'
import { ParticleBurst } from './particle-burst.ts'
import { ease, glowing, type Measure, type Piece, type Point, progress, TURN } from './piece.ts'

const LIFE = 0.7
/** Seconds that the last sparks have after the ring. */
const AFTERGLOW = 0.3

/** Light that rises round whoever casts a spell. */
export class CastRing implements Piece {
  private readonly at: Point
  private readonly unit: number
  private readonly sparks: ParticleBurst
  private age = 0

  constructor(at: Point, { unit, light }: Measure) {
    this.at = at
    this.unit = unit
    this.sparks = new ParticleBurst(fxPalette.cast.glow, light ? 8 : 18, {
      x: at.x,
      y: at.y + 0.3 * unit,
      speed: unit * 2.2,
      life: 0.8,
      size: unit * 0.1,
      angle: -TURN / 4,
      spread: 1.6,
      gravity: -unit * 1.5,
    })
  }

  update(seconds: number): boolean {
    this.age += seconds
    this.sparks.update(seconds)
    return this.age <= LIFE + AFTERGLOW
  }

  draw(context: CanvasRenderingContext2D): void {
    const { glow } = fxPalette.cast
    const { x, y } = this.at
    const unit = this.unit
    const t = progress(this.age, LIFE)
    glowing(context, () => {
      drawGlow(context, x, y, unit * 1.3 * ease(t), glow, (1 - t) * 0.7)
      context.globalAlpha = (1 - t) * 0.9
      context.beginPath()
      context.ellipse(
        x,
        y + 0.35 * unit,
        unit * (0.5 + 0.9 * t),
        unit * (0.18 + 0.32 * t),
        0,
        0,
        TURN,
      )
      strokeRimmed(context, fxPalette.cast, Math.max(1, unit * 0.08))
      context.globalAlpha = 1
      this.sparks.draw(context)
    })
  }
}
