// The colours of attacks and spells. They are light on a map, the same in both themes.
import type { Fx } from '../../../protocol/index.ts'

export interface Look {
  core: string
  glow: string
  edge: string
}

export const fxPalette = {
  fireball: { core: '#fff3c4', glow: '#ff8a1f', edge: '#ff3b1f' },
  arrow: { core: '#e8dcc2', glow: '#c9b98f', edge: '#8a7a55' },
  bullet: { core: '#fff8d6', glow: '#ffd36b', edge: '#ff9a1f' },
  swing: { core: '#ffffff', glow: '#f0e6c8', edge: '#d4a932' },
  bolt: { core: '#e8f6ff', glow: '#67c7ff', edge: '#2d7dff' },
  missile: { core: '#f1e9ff', glow: '#a78bfa', edge: '#6d4fd6' },
  gold: { core: '#fffbe6', glow: '#f0cc5c', edge: '#d4a932' },
  cast: { core: '#f6f0ff', glow: '#b39cff', edge: '#7c5ce6' },
} satisfies Record<string, Look>

export function lookOf({ kind, variant }: Pick<Fx, 'kind' | 'variant'>): Look {
  return fxPalette[variant === 'gold' ? 'gold' : kind]
}

/** Draws the path as a light line with a darker rim: one of the two shows on any map. */
export function strokeRimmed(
  context: CanvasRenderingContext2D,
  { core, edge }: Look,
  width: number,
): void {
  context.strokeStyle = edge
  context.lineWidth = width * 1.6 + 1
  context.stroke()
  context.strokeStyle = core
  context.lineWidth = width
  context.stroke()
}

const GLOW_SIZE = 128
const glows = new Map<string, HTMLCanvasElement>()

/** A disc that fades from its middle to its rim. `colour` has six hex digits. */
export function drawGlow(
  context: CanvasRenderingContext2D,
  x: number,
  y: number,
  radius: number,
  colour: string,
  opacity: number,
): void {
  context.globalAlpha = opacity
  context.drawImage(glowOf(colour), x - radius, y - radius, 2 * radius, 2 * radius)
  context.globalAlpha = 1
}

/** Painted once for each colour: a fireball shows a hundred of them in every frame. */
function glowOf(colour: string): HTMLCanvasElement {
  const known = glows.get(colour)
  if (known) return known
  const disc = document.createElement('canvas')
  disc.width = GLOW_SIZE
  disc.height = GLOW_SIZE
  const context = disc.getContext('2d')
  if (context) {
    const middle = GLOW_SIZE / 2
    const light = context.createRadialGradient(middle, middle, 0, middle, middle, middle)
    light.addColorStop(0, colour)
    light.addColorStop(1, `${colour}00`)
    context.fillStyle = light
    context.fillRect(0, 0, GLOW_SIZE, GLOW_SIZE)
  }
  glows.set(colour, disc)
  return disc
}
