import { randomUUID } from 'node:crypto'
import { isRecord, list, record, text, type Untrusted } from '../../../ground/input/read.ts'
import {
  allFitting,
  fitting,
  isColor,
  isFlag,
  isNumber,
  isText,
  matching,
  oneOf,
  orNull,
  shape,
  within,
} from '../../../ground/input/shape.ts'
import type { Grid, ImageRecord, Light, Stair, Token, Wall } from '../../../protocol/index.ts'
import { DEFAULT_GRID, type Scene, type Surface } from '../../tables/room.ts'

const isFraction = within(0, 1)

/** Names that the server made. Anything else could lead out of the table's folder. */
export const isFileName = matching(/^[\w-]+\.\w+$/)

const isImage = shape<ImageRecord>(
  {
    file: isFileName,
    type: matching(/^image\/[a-z-]+$/),
    bytes: isNumber,
    label: isText,
    uploadedAt: isNumber,
  },
  { tall: isNumber },
)

const isGrid = shape<Grid>(
  { squares: within(2, 200), feet: within(1, 5280), show: isFlag },
  { rows: within(2, 200) },
)

const isWall = shape<Wall>({
  id: isText,
  x1: isFraction,
  y1: isFraction,
  x2: isFraction,
  y2: isFraction,
  door: isFlag,
  open: isFlag,
  locked: isFlag,
  pickDC: orNull(isNumber),
})

const isLight = shape<Light>({
  id: isText,
  x: isFraction,
  y: isFraction,
  radius: within(0, 2),
})

const isToken = shape<Token>(
  {
    id: isText,
    label: isText,
    color: isColor,
    x: isFraction,
    y: isFraction,
    size: within(1, 8),
    seatId: orNull(isText),
    creatureId: orNull(isText),
    elevation: isNumber,
    hp: orNull(isNumber),
    maxHp: orNull(isNumber),
    sight: orNull(isNumber),
    darkvision: isNumber,
    symbol: orNull(isText),
    art: orNull(isFileName),
  },
  { combatantId: orNull(isText), baseSize: within(1, 8), sizeLent: isFlag },
)

const isStair = shape<Stair>({
  id: isText,
  x: isFraction,
  y: isFraction,
  toSceneId: isText,
  direction: oneOf('up', 'down', 'across'),
  label: isText,
})

// What older saves leave out.
const OLDER_IMAGE = { bytes: 0, label: '', uploadedAt: 0 }
const OLDER_WALL = { door: false, open: false, locked: false, pickDC: null }
const OLDER_STAIR = { direction: 'across', label: 'Stairs' }
const OLDER_TOKEN = {
  size: 1,
  seatId: null,
  creatureId: null,
  elevation: 0,
  hp: null,
  maxHp: null,
  sight: null,
  darkvision: 0,
  symbol: null,
  art: null,
}

/** A save that leaves nothing out is only copied: merging takes fifty times as long, and maps hold thousands. */
function over(older: object): (saved: unknown) => Untrusted {
  const members = Object.keys(older)
  return (saved) => {
    const held = record(saved)
    return members.every((member) => member in held) ? { ...held } : { ...older, ...held }
  }
}

export function imageFrom(saved: unknown): ImageRecord | null {
  return fitting(over(OLDER_IMAGE)(saved), isImage)
}

export function surfaceFrom(saved: Record<string, unknown>): Surface {
  return {
    map: imageFrom(saved.map),
    grid: fitting(isRecord(saved.grid) && over(DEFAULT_GRID)(saved.grid), isGrid),
    walls: allFitting(list(saved.walls).map(over(OLDER_WALL)), isWall),
    lights: allFitting(saved.lights, isLight),
    tokens: allFitting(list(saved.tokens).map(over(OLDER_TOKEN)), isToken),
    lighting: saved.lighting === true,
  }
}

export function scenesFrom(saved: unknown): Scene[] | null {
  if (!Array.isArray(saved)) return null
  return saved.filter(isRecord).map((scene) => ({
    id: text(scene.id) || randomUUID(),
    label: text(scene.label),
    ...surfaceFrom(scene),
    stairs: allFitting(list(scene.stairs).map(over(OLDER_STAIR)), isStair),
  }))
}
