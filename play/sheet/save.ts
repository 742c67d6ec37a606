import { startingPools } from '../../engine/character/blank.ts'
import { blankCharacter, sanitizeCharacter } from '../../engine/index.ts'
import type { Character } from '../../engine/types.ts'
import { isRecord, type Untrusted } from '../../ground/input/read.ts'
import { refuse as refuseWord } from '../../ground/language/language.ts'
import { type AnswerOf, refuse } from '../../protocol/index.ts'
import { type Deed, inFight, keep, type SheetCore, sheetFor, tellOwner } from './changed.ts'

const NAME = 'That character name'

export const NOT_HERE = refuse('That character isn’t here any more.')

/**
 * A player's own save. Without a character for this game system the stored one is answered, or a blank one is
 * made; the page may then send the copy it kept.
 */
export function saveOwn(
  core: SheetCore,
  { room, owner }: Deed,
  payload: Untrusted,
  reply: (answer: AnswerOf<'character:save'>) => void,
): AnswerOf<'character:save'> | undefined {
  const pack = core.packFor(room.systemId)
  if (!pack) return refuse('This table has no game system installed.')
  const sent = isRecord(payload.character) && payload.character.systemId === pack.id
  const before = owner.characters[pack.id]
  const created = !sent && !before
  let character = sent
    ? sanitizeCharacter(pack, payload.character)
    : (before ?? blankCharacter(pack))
  const refused = refuseWord(character.name, NAME)
  if (refused) return refuse(refused)
  // Straight from the builder: it starts with all that this very build has.
  if (payload.fresh === true && (sent || created)) {
    character = { ...character, resources: startingPools(pack, character) }
  }
  const looksDifferent = keep(core, { room, owner }, pack, character)
  reply({ character, created, sheet: sheetFor(core, pack, character) })
  core.notifyParty(room, owner, owner)
  if (inFight(room, owner)) core.encounters.push(room)
  if (looksDifferent) core.pushRoom(room)
  if (before?.name !== character.name) core.pushPlayers(room)
  if (payload.fresh === true && sent) core.guideSaw(room, owner, 'character')
  return undefined
}

export function saveForPlayer(
  core: SheetCore,
  { room, by, owner }: Deed,
  sent: unknown,
  reply: (answer: AnswerOf<'gm:character:save'>) => void,
): AnswerOf<'gm:character:save'> | undefined {
  const pack = core.packFor(room.systemId)
  if (!pack || !owner.characters[pack.id]) return NOT_HERE
  if (!isRecord(sent) || sent.systemId !== pack.id) {
    return refuse('That character is for another game system.')
  }
  const character: Character = sanitizeCharacter(pack, sent)
  const refused = refuseWord(character.name, NAME)
  if (refused) return refuse(refused)
  const looksDifferent = keep(core, { room, owner }, pack, character)
  reply({ character, sheet: sheetFor(core, pack, character) })
  if (owner !== by) tellOwner(core, owner, pack, character)
  core.notifyParty(room, owner, by)
  core.pushPlayers(room)
  if (looksDifferent) core.pushRoom(room)
  return undefined
}
