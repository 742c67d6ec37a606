import type { Fx, FxKind } from '../../../protocol/index.ts'
import { drawGlow, type Look, lookOf, strokeRimmed } from './fx-palette.ts'
import { ImpactFlash } from './impact-flash.ts'
import { ParticleBurst } from './particle-burst.ts'
import { ease, glowing, type Measure, type Piece, type Point, progress, TURN } from './piece.ts'

interface Flight {
  kind: FxKind
  variant: Fx['variant']
  from: Point
  to: Point
  /** Seconds that it flies. */
  travel: number
  /** Seconds that it waits before. */
  delay?: number
  /** How far it weaves to both sides, in units. */
  wobble?: number
}

const WEAVES = 2.2
const TRAIL_FADE = 0.22
const EMBER_STEP = 1 / 36

/** Flies from its attacker to its target, and bursts there. */
export class Projectile implements Piece {
  private readonly flight: Flight
  private readonly measure: Measure
  private readonly look: Look
  private readonly heading: number
  private readonly phase = Math.random() * TURN
  private readonly trail: number
  private age: number
  private landed = false
  private emberAt = 0
  private left: Piece[] = []

  constructor(flight: Flight, measure: Measure) {
    const { kind, from, to, delay = 0 } = flight
    this.flight = flight
    this.measure = measure
    this.look = lookOf(flight)
    this.heading = Math.atan2(to.y - from.y, to.x - from.x)
    this.trail = measure.light ? 0.08 : kind === 'fireball' ? TRAIL_FADE : 0.14
    this.age = -delay
  }

  update(seconds: number): boolean {
    this.age += seconds
    this.left = this.left.filter((piece) => piece.update(seconds))
    if (this.landed) return this.left.length > 0
    const { kind, to, travel } = this.flight
    if (this.age >= travel) {
      this.landed = true
      this.left.push(new ImpactFlash(this.look, to, this.measure, kind === 'fireball'))
    } else if (kind === 'fireball' && !this.measure.light) this.dropEmbers()
    return true
  }

  private dropEmbers(): void {
    const { unit } = this.measure
    for (; this.emberAt < this.age; this.emberAt += EMBER_STEP) {
      const embers = { ...this.pointAt(this.emberAt), speed: unit * 1.5, life: 0.35 }
      this.left.push(new ParticleBurst(this.look.edge, 2, { ...embers, size: unit * 0.12 }))
    }
  }

  private pointAt(age: number): Point {
    const { kind, from, to, travel, wobble = 0 } = this.flight
    const t = progress(age, travel)
    const share = kind === 'arrow' || kind === 'bullet' ? t : ease(t)
    // It settles as it arrives.
    const aside = Math.sin(t * TURN * WEAVES + this.phase) * wobble * this.measure.unit * (1 - t)
    return {
      x: from.x + (to.x - from.x) * share - Math.sin(this.heading) * aside,
      y: from.y + (to.y - from.y) * share + Math.cos(this.heading) * aside,
    }
  }

  draw(context: CanvasRenderingContext2D): void {
    for (const piece of this.left) piece.draw(context)
    const { kind } = this.flight
    if (kind !== 'arrow') glowing(context, () => this.drawTrail(context))
    if (this.age < 0 || this.landed) return
    const { x, y } = this.pointAt(this.age)
    context.save()
    context.translate(x, y)
    context.rotate(this.heading)
    if (kind === 'arrow') this.drawArrow(context)
    else glowing(context, () => this.drawHead(context))
    context.restore()
  }

  /** By time and not by frame, or it would be brighter on a faster screen. What has landed, its trail still reaches. */
  private drawTrail(context: CanvasRenderingContext2D): void {
    const { kind, from, to, travel } = this.flight
    const radius = this.measure.unit * (kind === 'fireball' ? 0.9 : 0.35)
    // What is too fast for that would leave single beads.
    const step = Math.min(1 / 60, (radius * travel) / Math.hypot(to.x - from.x, to.y - from.y))
    const end = Math.min(this.trail, this.age)
    for (let back = Math.max(0, this.age - travel); back < end; back += step) {
      const { x, y } = this.pointAt(this.age - back)
      drawGlow(context, x, y, radius, this.look.glow, (1 - back / TRAIL_FADE) * 0.35)
    }
  }

  private drawHead(context: CanvasRenderingContext2D): void {
    const { kind, variant } = this.flight
    const { unit } = this.measure
    const { core, glow } = this.look
    if (kind === 'fireball') {
      drawGlow(context, 0, 0, 1.5 * unit, glow, 0.9)
      drawGlow(context, 0, 0, 0.7 * unit, core, 1)
      return
    }
    if (kind === 'bullet') {
      context.beginPath()
      context.moveTo(-1.4 * unit, 0)
      context.lineTo(0, 0)
      strokeRimmed(context, this.look, Math.max(1.5, unit * 0.1))
      drawGlow(context, 0, 0, 0.35 * unit, glow, 1)
      return
    }
    const size = variant === 'gold' ? 1.35 * unit : unit
    drawGlow(context, 0, 0, 0.6 * size, glow, 0.9)
    drawGlow(context, 0, 0, 0.25 * size, core, 1)
    if (variant === 'gold' && Math.random() < 0.5) {
      const aside = () => (Math.random() - 0.5) * unit
      context.globalAlpha = 0.9
      context.fillStyle = core
      context.beginPath()
      context.arc(aside(), aside(), 0.05 * unit, 0, TURN)
      context.fill()
    }
  }

  private drawArrow(context: CanvasRenderingContext2D): void {
    const { unit } = this.measure
    const { core, edge } = this.look
    const shape = (colour: string, points: [number, number][]) => {
      context.fillStyle = colour
      context.beginPath()
      for (const [x, y] of points) context.lineTo(x * unit, y * unit)
      context.fill()
    }
    context.beginPath()
    context.moveTo(-0.9 * unit, 0)
    context.lineTo(0.5 * unit, 0)
    strokeRimmed(context, this.look, Math.max(1.2, unit * 0.07))
    shape(core, [
      [0.75, 0],
      [0.45, -0.13],
      [0.45, 0.13],
    ])
    shape(edge, [
      [-0.9, 0],
      [-0.65, -0.16],
      [-0.55, 0],
      [-0.65, 0.16],
    ])
  }
}
