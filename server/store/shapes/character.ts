import type { Character, StoredRow, StoredTag } from '../../../engine/types.ts'
import {
  either,
  type Guard,
  isFlag,
  isNumber,
  isText,
  listOf,
  mapOf,
  oneOf,
  orNull,
  shape,
} from '../../input/shape.ts'

/** What a player can type or pick. */
const isPlain = orNull(either(isText, either(isNumber, isFlag)))

const isTag = shape<StoredTag>(
  {},
  {
    ref: isText,
    name: isText,
    description: isText,
    note: isText,
    damageType: isText,
    diceWhen: isText,
    bonusTarget: isText,
    dice: isText,
    attack: isNumber,
    damage: isNumber,
    bonusAmount: isNumber,
    on: oneOf(false),
    diceOn: oneOf(true),
  },
)

const isRow: Guard<StoredRow> = (value): value is StoredRow => {
  if (!mapOf(either(isPlain, listOf(isTag)))(value)) return false
  const { ref, tags, ...columns } = value
  return (
    (ref === undefined || isText(ref)) &&
    (tags === undefined || Array.isArray(tags)) &&
    Object.values(columns).every(isPlain)
  )
}

export const isCharacter = shape<Character>({
  systemId: isText,
  systemVersion: isText,
  name: isText,
  fields: mapOf(isPlain),
  attributes: mapOf(isNumber),
  skills: mapOf(shape<Character['skills'][string]>({ proficient: isFlag, rank: isNumber })),
  resources: mapOf(shape<Character['resources'][string]>({ value: isNumber })),
  lists: mapOf(listOf(isRow)),
})
