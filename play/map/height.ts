// Places on a map are shares of its width and its height, so a foot down is another share than a foot across.
// Whatever is measured is therefore measured in widths of the map, both ways alike.
import { TABLES_DIR } from '../../ground/files/folders.ts'
import { tallOf } from '../../ground/files/picture-size.ts'
import { clamp } from '../../ground/input/read.ts'
import type { TableId } from '../../protocol/index.ts'
import type { Surface } from '../tables/room.ts'
import { readImage } from './images.ts'
import { squaresAcross } from './senses.ts'

/** As uneven as a mat can be. A picture that is more so is a mistake. */
const MOST_UNEVEN = 100

/** The height of one of a table's maps, in its widths. */
export function heightOf(
  id: TableId,
  { map, grid }: Pick<Surface, 'map' | 'grid'>,
  tablesDir = TABLES_DIR,
): number {
  if (!map) return grid?.rows ? grid.rows / squaresAcross(grid) : 1
  if (map.tall === undefined) {
    const bytes = readImage(tablesDir, id, map)
    // A file that is missing may come back.
    if (!bytes) return 1
    map.tall = tallOf(bytes)
  }
  return clamp(map.tall, 1 / MOST_UNEVEN, MOST_UNEVEN)
}
