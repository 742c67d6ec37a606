import { clamp, number, type Untrusted } from '../../ground/input/read.ts'
import { type Grid, MAX_SQUARE_FEET, MAX_SQUARES, MIN_SQUARES } from '../../protocol/index.ts'
import { DEFAULT_GRID, type Surface } from '../tables/room.ts'

/** Replaces the grid with a new one. What isn't given, or can't be read, stays as it is. */
export function setGrid(surface: Pick<Surface, 'grid'>, given: Untrusted): Grid {
  const current = surface.grid ?? DEFAULT_GRID
  const rows = readRows(given.rows, current.rows)
  surface.grid = {
    squares: whole(given.squares, MIN_SQUARES, MAX_SQUARES) ?? current.squares,
    feet: whole(given.feet, 1, MAX_SQUARE_FEET) ?? current.feet,
    show: given.show === undefined ? current.show !== false : given.show === true,
    ...(rows === undefined ? {} : { rows }),
  }
  return surface.grid
}

/** Only a mat without a picture has rows of its own; an empty value takes them away. */
function readRows(given: unknown, current: number | undefined): number | undefined {
  if (given === undefined) return current
  if (!given) return undefined
  return whole(given, MIN_SQUARES, MAX_SQUARES) ?? MIN_SQUARES
}

function whole(given: unknown, min: number, max: number): number | null {
  const read = number(given)
  return read ? clamp(Math.round(read), min, max) : null
}
