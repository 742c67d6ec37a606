import { drawGlow, fxPalette, type Look } from './fx-palette.ts'
import { ParticleBurst } from './particle-burst.ts'
import { ease, glowing, type Measure, type Piece, type Point, progress, TURN } from './piece.ts'

const SMOKE = '#5a463c'
/** In seconds: before, the flash is too small to hide where the smoke comes from. */
const SMOKE_AT = 0.15
/** Seconds that the last sparks have after the flash itself. */
const AFTERGLOW = 0.4

/** A burst of light where something lands. */
export class ImpactFlash implements Piece {
  private readonly look: Look
  private readonly at: Point
  private readonly reach: number
  private readonly line: number
  private readonly life: number
  private readonly sparks: ParticleBurst
  private readonly smoke: ParticleBurst | null
  private age = 0

  constructor(look: Look, at: Point, { unit, light }: Measure, big = false) {
    this.look = look
    this.at = at
    this.reach = unit * (big ? 2.6 : 1.4)
    this.line = unit * 0.12
    this.life = big ? 0.85 : 0.55
    this.sparks = new ParticleBurst(look.glow, (big ? 42 : 18) / (light ? 2 : 1), {
      ...at,
      speed: unit * (big ? 9 : 5),
      life: big ? 0.8 : 0.5,
      size: unit * 0.14,
      gravity: big ? unit * 4 : 0,
    })
    const smokes = look === fxPalette.fireball && !light
    this.smoke = smokes
      ? new ParticleBurst(SMOKE, 14, {
          ...at,
          speed: unit * 2,
          life: 1.1,
          size: unit * 0.5,
          drag: 0.94,
          opacity: 0.35,
        })
      : null
  }

  update(seconds: number): boolean {
    this.age += seconds
    this.sparks.update(seconds)
    if (this.age > SMOKE_AT) this.smoke?.update(seconds)
    return this.age <= this.life + AFTERGLOW
  }

  draw(context: CanvasRenderingContext2D): void {
    const { core, glow, edge } = this.look
    const { x, y } = this.at
    const t = progress(this.age, this.life)
    const radius = this.reach * ease(t)
    if (this.age > SMOKE_AT) this.smoke?.draw(context)
    glowing(context, () => {
      drawGlow(context, x, y, 1.6 * radius, glow, (1 - t) * 0.9)
      drawGlow(context, x, y, 0.7 * radius, core, 1 - t)
      context.globalAlpha = (1 - t) * 0.8
      context.strokeStyle = edge
      context.lineWidth = Math.max(1, this.line * (1 - t))
      context.beginPath()
      context.arc(x, y, radius, 0, TURN)
      context.stroke()
      context.globalAlpha = 1
      this.sparks.draw(context)
    })
  }
}
