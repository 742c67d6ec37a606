// The colours of attacks and spells. They are light on a map, the same in both themes.
import type { MapEffect } from '../../../protocol/index.ts'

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

export function lookOf({ kind, variant }: Pick<MapEffect, 'kind' | 'variant'>): Look {
  return fxPalette[variant ?? kind]
}

/** A disc that fades from its middle to its rim. `colour` has six hex digits. */
export function drawGlow(
  context: CanvasRenderingContext2D,
  x: number,
  y: number,
  radius: number,
  colour: string,
  opacity: number,
): void {
  const light = context.createRadialGradient(x, y, 0, x, y, radius)
  light.addColorStop(0, colour)
  light.addColorStop(1, `${colour}00`)
  context.save()
  context.globalAlpha = opacity
  context.fillStyle = light
  context.beginPath()
  context.arc(x, y, radius, 0, Math.PI * 2)
  context.fill()
  context.restore()
}
