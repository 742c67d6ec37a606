// For tests and benchmarks only: maps drawn by chance, the same ones on every run.
import type { Light } from '../../protocol/index.ts'
import type { Barrier } from './vision.ts'

export type Chance = () => number

/** Numbers from 0 to 1 that a seed decides. */
export function chanceFrom(seed: number): Chance {
  let state = seed
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0
    return state / 2 ** 32
  }
}

/** Walls of every kind a table may hold: loose ones, rooms with shared corners, doors, and damaged ones. */
export function randomWalls(chance: Chance, count: number): Barrier[] {
  const walls: Barrier[] = []
  while (walls.length < count) walls.push(...oneShape(chance))
  return walls.slice(0, count)
}

function oneShape(chance: Chance): Barrier[] {
  const x = chance()
  const y = chance()
  const kind = Math.floor(chance() * 8)
  // On the grid, walls stand in line with each other and with whoever stands between the lines.
  const [left, top] = [Math.round(x * 20) / 20, Math.round(y * 20) / 20]
  if (kind < 3) {
    const right = Math.min(left + 0.05 * Math.ceil(chance() * 5), 1)
    const bottom = Math.min(top + 0.05 * Math.ceil(chance() * 5), 1)
    const door = { door: true, open: chance() < 0.5 }
    return [
      { x1: left, y1: top, x2: right, y2: top },
      { x1: right, y1: top, x2: right, y2: bottom, ...door },
      { x1: right, y1: bottom, x2: left, y2: bottom },
      { x1: left, y1: bottom, x2: left, y2: top },
    ]
  }
  if (kind === 3) return [{ x1: x, y1: y, x2: x, y2: y }]
  if (kind === 4) return [{ x1: x, y1: y, x2: x + 1e-10, y2: y - 1e-8 }]
  const angle = chance() * 2 * Math.PI
  const length = kind === 5 ? 1.5 : chance() * 0.2
  return [
    {
      x1: x,
      y1: y,
      x2: clampToMap(x + Math.cos(angle) * length),
      y2: clampToMap(y + Math.sin(angle) * length),
    },
  ]
}

export function randomLights(chance: Chance, count: number): Light[] {
  return Array.from({ length: count }, (_, i) => ({
    id: `light-${i}`,
    x: chance(),
    y: chance(),
    radius: 0.05 + chance() * 0.25,
  }))
}

function clampToMap(value: number): number {
  return Math.min(Math.max(value, 0), 1)
}
