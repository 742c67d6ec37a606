import { MAX_CHARACTER_NAME } from '../../../engine/terms.ts'
import type { Character, StoredRow, StoredTag } from '../../../engine/types.ts'
import { isRecord, text } from '../../../ground/input/read.ts'
import {
  allFitting,
  either,
  type Guard,
  isFlag,
  isNumber,
  isText,
  membersFitting,
  oneOf,
  orNull,
  shape,
} from '../../../ground/input/shape.ts'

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
const isSkill = shape<Character['skills'][string]>({ proficient: isFlag, rank: isNumber })
const isPool = shape<Character['resources'][string]>({ value: isNumber })
const isList: Guard<unknown[]> = (value) => Array.isArray(value)

/** Piece by piece: a slip in one box costs nobody a character. */
export function characterFrom(saved: unknown): Character | null {
  if (!isRecord(saved)) return null
  const lists = Object.entries(membersFitting(saved.lists, isList))
  return {
    systemId: text(saved.systemId),
    systemVersion: text(saved.systemVersion),
    name: text(saved.name, MAX_CHARACTER_NAME),
    fields: membersFitting(saved.fields, isPlain),
    attributes: membersFitting(saved.attributes, isNumber),
    skills: membersFitting(saved.skills, isSkill),
    resources: membersFitting(saved.resources, isPool),
    lists: Object.fromEntries(
      lists.map(([key, rows]) => [key, rows.filter(isRecord).map(rowFrom)]),
    ),
  }
}

function rowFrom({ tags, ...columns }: Record<string, unknown>): StoredRow {
  const row: StoredRow = membersFitting(columns, isPlain)
  if (!isText(row.ref)) Reflect.deleteProperty(row, 'ref')
  if (Array.isArray(tags)) row.tags = allFitting(tags, isTag)
  return row
}
