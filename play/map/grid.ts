import { clamp, number, type Untrusted } from '../../ground/input/read.ts'
import type { Grid } from '../../protocol/index.ts'
import { DEFAULT_GRID, type Surface } from '../tables/room.ts'

const FEWEST_SQUARES = 2
const MOST_SQUARES = 200
/** A mile. */
const MOST_FEET = 5280

/** Replaces the grid with a new one. What isn't given, or can't be read, stays as it is. */
export function setGrid(surface: Pick<Surface, 'grid'>, given: Untrusted): Grid {
  const current = surface.grid ?? DEFAULT_GRID
  const rows = readRows(given.rows, current.rows)
  surface.grid = {
    squares: whole(given.squares, FEWEST_SQUARES, MOST_SQUARES) ?? current.squares,
    feet: whole(given.feet, 1, MOST_FEET) ?? current.feet,
    show: given.show === undefined ? current.show !== false : given.show === true,
    ...(rows === undefined ? {} : { rows }),
  }
  return surface.grid
}

/** Only a mat without a picture has rows of its own; an empty value takes them away. */
function readRows(given: unknown, current: number | undefined): number | undefined {
  if (given === undefined) return current
  if (!given) return undefined
  return whole(given, FEWEST_SQUARES, MOST_SQUARES) ?? FEWEST_SQUARES
}

function whole(given: unknown, min: number, max: number): number | null {
  const read = number(given)
  return read ? clamp(Math.round(read), min, max) : null
}
