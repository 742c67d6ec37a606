import type { Fx } from '../../../protocol/index.ts'
import { getSettings } from '../stored/settings.ts'
import type { Piece } from './piece.ts'
import { piecesOf } from './pieces-of.ts'

/** More would be slow to fill, and no phone has room for a map that is zoomed in. */
const MAX_PIXELS = 2_500_000
const MAX_PIXEL_RATIO = 2
/** In seconds. After a stall everything goes on from where it was. */
const LONGEST_STEP = 0.05
/** In milliseconds: frames come a little early or late. */
const JITTER = 0.5

/** Draws attacks on a canvas. While nothing flies it asks for no frame and holds no pixels. */
export class FxLayer {
  private readonly canvas: HTMLCanvasElement
  private size = { w: 0, h: 0 }
  private pieces: Piece[] = []
  private frame: number | null = null
  private drawnAt = 0

  constructor(canvas: HTMLCanvasElement) {
    this.canvas = canvas
  }

  /** Takes the size of the map on the screen. What is in flight keeps to the size that it began with. */
  resize(w: number, h: number): void {
    if (this.frame === null) this.size = { w, h }
  }

  play(effect: Fx): void {
    const { effects, intensity } = getSettings()
    if (!effects || !this.isSeen()) return
    const light = intensity === 'light'
    const still = matchMedia('(prefers-reduced-motion: reduce)').matches
    this.pieces.push(...piecesOf(effect, this.size, { light, still }))
    if (this.frame !== null || this.pieces.length === 0) return
    this.takePixels()
    this.drawnAt = performance.now()
    this.frame = requestAnimationFrame(this.tick)
  }

  destroy(): void {
    if (this.frame !== null) cancelAnimationFrame(this.frame)
    this.rest()
  }

  /**
   * On a phone the map may lie behind the chat. And a page in the background gets no frames: it would show an hour's
   * attacks at once when it comes back.
   */
  private isSeen(): boolean {
    return !document.hidden && getComputedStyle(this.canvas).visibility === 'visible'
  }

  private takePixels(): void {
    const { w, h } = this.size
    const ratio = Math.min(devicePixelRatio, MAX_PIXEL_RATIO, Math.sqrt(MAX_PIXELS / (w * h)))
    this.canvas.width = Math.round(w * ratio)
    this.canvas.height = Math.round(h * ratio)
    this.canvas.getContext('2d')?.scale(ratio, ratio)
  }

  private rest(): void {
    this.frame = null
    this.pieces = []
    this.canvas.width = 0
    this.canvas.height = 0
  }

  private readonly tick = (time: number): void => {
    const { fps } = getSettings()
    const since = time - this.drawnAt
    if (fps && since < 1000 / fps - JITTER) {
      this.frame = requestAnimationFrame(this.tick)
      return
    }
    // The first frame may have begun before the attack came.
    const seconds = Math.min(LONGEST_STEP, Math.max(0, since / 1000))
    this.drawnAt = time
    this.pieces = this.pieces.filter((piece) => piece.update(seconds))
    const context = this.canvas.getContext('2d')
    if (!context || this.pieces.length === 0) {
      this.rest()
      return
    }
    context.clearRect(0, 0, this.size.w, this.size.h)
    for (const piece of this.pieces) piece.draw(context)
    this.frame = requestAnimationFrame(this.tick)
  }
}
