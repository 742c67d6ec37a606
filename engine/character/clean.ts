// Makes a character of the pack out of whatever a page or a file sent. Nothing is refused: what doesn't
// fit is dropped, so that a player with an old page keeps all that the pack still has.
import { keyed, own } from '../records.ts'
import { fitsColumn, MAX_CHARACTER_NAME, MAX_LINE, MAX_TEXT, NEW_CHARACTER_NAME } from '../terms.ts'
import type { Character, Column, Pack, PackField, PackList, StoredRow } from '../types.ts'
import { blankCharacter, startingPools } from './blank.ts'
import { cleanRowTags, isDiceText } from './clean-tags.ts'
import { clamp, numberOr, readNumber } from './numbers.ts'
import { replacedValue } from './old-columns.ts'
import { attributeKeys, catalogEntry, isAttribute } from './pack-index.ts'
import { ownOr, readStored, recordOrNone, type Stored, storedRows, type Unread } from './stored.ts'
import { alone, cutText, inOneLine, textOf } from './text.ts'

const MAX_RANK = 100
const MAX_POOL = 1_000_000

export function sanitizeCharacter(pack: Pack, input: unknown): Character {
  const stored = readStored(input)
  const character: Character = {
    systemId: pack.id,
    systemVersion: pack.version,
    name: cleanName(stored.name),
    fields: keyed(),
    attributes: keyed(),
    skills: keyed(),
    resources: keyed(),
    lists: keyed(),
  }
  for (const field of pack.fields) {
    character.fields[field.key] = cleanField(pack, field, stored)
  }
  for (const { key, default: usual, min, max } of pack.attributes) {
    const score = readNumber(ownOr(stored.attributes, key, usual), usual)
    character.attributes[key] = clamp(score, min, max)
  }
  for (const { key } of pack.skills) {
    const skill = recordOrNone(own(stored.skills, key))
    const rank = clamp(readNumber(own(skill, 'rank'), 0), -MAX_RANK, MAX_RANK)
    character.skills[key] = { proficient: own(skill, 'proficient') === true, rank }
  }
  for (const list of pack.lists) {
    character.lists[list.key] = storedRows(stored, list).map((row) => cleanRow(pack, list, row))
  }
  fillPools(pack, stored, character)
  return character
}

function cleanName(value: unknown): string {
  const text = typeof value === 'string' ? inOneLine(value).trim() : ''
  return cutText(text, MAX_CHARACTER_NAME).trimEnd() || NEW_CHARACTER_NAME
}

function cleanField(pack: Pack, field: PackField, stored: Stored): unknown {
  const value = ownOr(stored.fields, field.key, field.default)
  switch (field.type) {
    case 'number':
      return clamp(readNumber(value, numberOr(field.default, 0)), field.min, field.max)
    case 'boolean':
      return value === true
    case 'select':
      return field.options?.includes(value) ? value : field.default
    case 'attribute':
      return isAttribute(pack, value) ? value : field.default
    case 'choice':
      return catalogEntry(pack, field.catalog, value)?.key ?? field.default
    case 'text':
      return cutText(typeof value === 'string' ? value : textOf(field.default), MAX_TEXT)
  }
}

/** A pool the character has never had starts as it would for a new character of this very build. */
function fillPools(pack: Pack, stored: Stored, character: Character): void {
  const missing = pack.resources.filter(({ key }) => own(stored.resources, key) === undefined)
  for (const { key } of pack.resources) {
    const value = readNumber(own(recordOrNone(own(stored.resources, key)), 'value'), 0)
    character.resources[key] = { value: clamp(value, -MAX_POOL, MAX_POOL) }
  }
  if (missing.length === 0) return

  // A maximum may read what another pool holds, so the gaps hold something sensible meanwhile.
  const usual = blankCharacter(pack).resources
  for (const { key } of missing) character.resources[key] = usual[key] ?? { value: 0 }
  const starting = startingPools(pack, character)
  for (const { key } of missing) character.resources[key] = starting[key] ?? { value: 0 }
}

function cleanRow(pack: Pack, list: PackList, row: Unread): StoredRow {
  const clean: StoredRow = keyed<unknown>()
  const ref = catalogEntry(pack, list.catalog, own(row, 'ref'))?.key
  if (ref !== undefined) clean.ref = ref
  for (const column of list.columns) {
    const value = cleanCell(pack, column, row)
    if (value !== undefined) clean[column.key] = value
  }
  const tags = cleanRowTags(pack, list, row, ref)
  if (tags) clean.tags = tags
  return clean
}

/** Undefined leaves the cell to the row's catalog entry, or to the column's default. */
function cleanCell(pack: Pack, column: Column, row: Unread): unknown {
  const value = ownOr(row, column.key, replacedValue(column, row))
  const prepared = typeof value === 'string' ? prepareText(column, value) : value
  if (column.type === 'dice' && !isDiceText(prepared)) return undefined
  return prepared !== undefined && fitsColumn(column, prepared, attributeKeys(pack))
    ? prepared
    : undefined
}

function prepareText(column: Column, value: string): string {
  if (column.type === 'text') return cutText(value, column.long ? MAX_TEXT : MAX_LINE)
  return column.type === 'dice' ? alone(value.trim()) : value
}
