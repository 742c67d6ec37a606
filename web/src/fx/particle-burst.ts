import { drawGlow } from './fx-palette.ts'
import { type Piece, TURN } from './piece.ts'

interface Particle {
  x: number
  y: number
  /** Pixels a second. */
  across: number
  down: number
  life: number
  size: number
  age: number
}

interface BurstOptions {
  x: number
  y: number
  speed?: number
  life?: number
  size?: number
  /** Where they fly, and how wide they fan out round that. */
  angle?: number
  spread?: number
  gravity?: number
  /** The share of its speed that a particle keeps over a sixtieth of a second. */
  drag?: number
  opacity?: number
}

/** A disc with a soft rim looks smaller than it is. */
const SOFTNESS = 1.8

const between = (low: number, high: number) => low + Math.random() * (high - low)

export class ParticleBurst implements Piece {
  private readonly colour: string
  private readonly gravity: number
  private readonly drag: number
  private readonly opacity: number
  private particles: Particle[]

  constructor(colour: string, count: number, options: BurstOptions) {
    const { x, y, speed = 1, life = 0.6, size = 1, angle = 0, spread = TURN } = options
    this.colour = colour
    this.gravity = options.gravity ?? 0
    this.drag = options.drag ?? 0.9
    this.opacity = options.opacity ?? 1
    this.particles = Array.from({ length: count }, () => {
      const heading = angle + between(-0.5, 0.5) * spread
      const pace = speed * between(0.35, 1)
      return {
        x,
        y,
        across: Math.cos(heading) * pace,
        down: Math.sin(heading) * pace,
        life: life * between(0.6, 1),
        size: size * between(0.6, 1.4),
        age: 0,
      }
    })
  }

  update(seconds: number): boolean {
    const kept = this.drag ** (seconds * 60)
    for (const particle of this.particles) {
      particle.age += seconds
      particle.across *= kept
      particle.down = (particle.down + this.gravity * seconds) * kept
      particle.x += particle.across * seconds
      particle.y += particle.down * seconds
    }
    this.particles = this.particles.filter(({ age, life }) => age < life)
    return this.particles.length > 0
  }

  draw(context: CanvasRenderingContext2D): void {
    for (const { x, y, age, life, size } of this.particles) {
      const left = 1 - age / life
      const radius = SOFTNESS * size * (0.4 + 0.6 * left)
      drawGlow(context, x, y, radius, this.colour, left * this.opacity)
    }
  }
}
