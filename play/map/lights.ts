import { randomUUID } from 'node:crypto'
import { clamp, fraction, isRecord, number, text, type Untrusted } from '../../ground/input/read.ts'
import { type Answer, type Light, refuse } from '../../protocol/index.ts'
import type { Surface } from '../tables/room.ts'

export const MAX_LIGHTS = 100
const MAX_ID = 64
/** In widths of the map. */
const USUAL_RADIUS = 0.15
const SMALLEST = 0.01
const LARGEST = 1.5

/** Turns the dark on or off, and replaces the lights when a list is given. */
export function setLights(
  surface: Pick<Surface, 'lights' | 'lighting'>,
  { on, lights }: Untrusted,
): Answer {
  if (on !== undefined) surface.lighting = on === true
  if (!Array.isArray(lights)) return { ok: true }
  // The switch is set all the same: it was a wish of its own.
  if (lights.length > MAX_LIGHTS) return refuse('That is more lights than one map needs.')
  surface.lights = lights.filter(isRecord).map(readLight)
  return { ok: true }
}

function readLight(given: Untrusted): Light {
  return {
    id: text(given.id, MAX_ID) || randomUUID(),
    x: fraction(given.x),
    y: fraction(given.y),
    radius: clamp(number(given.radius) || USUAL_RADIUS, SMALLEST, LARGEST),
  }
}
