import type { Grid, ImageRecord, Light, Stair, Token, Wall } from '../../../protocol/index.ts'
import {
  isFlag,
  isNumber,
  isText,
  matching,
  oneOf,
  orNull,
  shape,
  within,
} from '../../input/shape.ts'

const isFraction = within(0, 1)
export const isColor = matching(/^#[0-9a-f]{6}$/i)

/** Names that the server made. Anything else could lead out of the table's folder. */
export const isFileName = matching(/^[\w-]+\.\w+$/)

export const isImage = shape<ImageRecord>({
  file: isFileName,
  type: matching(/^image\/[a-z-]+$/),
  bytes: isNumber,
  label: isText,
  uploadedAt: isNumber,
})

export const isGrid = shape<Grid>(
  { squares: within(2, 200), feet: within(1, 5280), show: isFlag },
  { rows: within(2, 200) },
)

export const isWall = shape<Wall>({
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

export const isLight = shape<Light>({
  id: isText,
  x: isFraction,
  y: isFraction,
  radius: within(0, 2),
})

export const isToken = shape<Token>(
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
  { combatantId: orNull(isText), baseSize: within(1, 8) },
)

export const isStair = shape<Stair>({
  id: isText,
  x: isFraction,
  y: isFraction,
  toSceneId: isText,
  direction: oneOf('up', 'down', 'across'),
  label: isText,
})
