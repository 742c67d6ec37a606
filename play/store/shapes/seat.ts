import { frozen } from '../../../engine/character/frozen.ts'
import { keyed } from '../../../engine/records.ts'
import type { Character } from '../../../engine/types.ts'
import { typeOfFile } from '../../../ground/files/image-types.ts'
import { hasToken } from '../../../ground/files/table-file.ts'
import { nameOf, record, text } from '../../../ground/input/read.ts'
import { fitting, isColor, isNumber } from '../../../ground/input/shape.ts'
import { type ImageRecord, MAX_SEAT_NAME } from '../../../protocol/index.ts'
import { emptySeat, type KeptSeat, type Seat } from '../../tables/room.ts'
import { characterFrom } from './character.ts'
import { imageFrom } from './map.ts'

/** Of a seat whose name can't stand. Its player brings another when they come back. */
export const NAMELESS = 'Player'

export function seatFrom(saved: unknown): Seat | null {
  if (!hasToken(saved)) return null
  const given = record(saved)
  const seat = emptySeat(saved.token)
  const kept = {
    token: saved.token,
    id: text(given.id) || seat.id,
    name: nameOf(given.name, MAX_SEAT_NAME) || NAMELESS,
    color: fitting(given.color, isColor) ?? seat.color,
    isGM: given.isGM === true,
    coGM: given.coGM === true,
    joinedAt: fitting(given.joinedAt, isNumber) ?? seat.joinedAt,
    accountId: text(given.accountId) || null,
    portrait: portraitFrom(given.portrait),
    characters: charactersFrom(given.characters),
    asMade: charactersFrom(given.asMade),
  } satisfies KeptSeat
  return { ...seat, ...kept }
}

function charactersFrom(saved: unknown): Record<string, Character> {
  const characters = keyed<Character>()
  for (const [systemId, written] of Object.entries(record(saved))) {
    const character = characterFrom(written)
    if (character) characters[systemId] = frozen(character)
  }
  return characters
}

/** A save names only the file. */
function portraitFrom(saved: unknown): ImageRecord | null {
  if (typeof saved !== 'string') return imageFrom(saved)
  return imageFrom({ file: saved, type: typeOfFile(saved), label: saved })
}
