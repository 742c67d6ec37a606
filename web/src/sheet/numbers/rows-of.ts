import type { CSSProperties } from 'react'

const WIDEST_ROW = 6

/** So many tiles in rows of equal length, for the classes that read `--columns`. */
export function rowsOf(tiles: number): CSSProperties {
  const rows = Math.ceil(tiles / WIDEST_ROW)
  const style: CSSProperties & Record<'--columns', number> = {
    '--columns': Math.ceil(tiles / rows),
  }
  return style
}
