import { startingPools } from '../../engine/character/blank.ts'
import { blankCharacter, sanitizeCharacter } from '../../engine/index.ts'
import type { Character } from '../../engine/types.ts'
import { type AnswerOf, refuse } from '../../protocol/index.ts'
import type { Connection, Here, Reply } from '../connection/connection.ts'
import { isRecord, type Untrusted } from '../input/read.ts'
import type { Seat } from '../tables/room.ts'
import { inFight, keep, type SheetCore, sheetFor, tellOwner } from './changed.ts'

const NAME = 'That character name'

/**
 * A player's own save. Without a character for this game system the stored one is answered, or a blank one is
 * made; the page may then send the copy it kept.
 */
export function saveOwn(
  core: SheetCore,
  connection: Pick<Connection, 'refuseName'>,
  { room, seat }: Here,
  payload: Untrusted,
  reply: Reply<'character:save'>,
): AnswerOf<'character:save'> | undefined {
  const pack = core.packFor(room.systemId)
  if (!pack) return refuse('This table has no game system installed.')
  const sent = isRecord(payload.character) && payload.character.systemId === pack.id
  const before = seat.characters[pack.id]
  const created = !sent && !before
  let character = sent
    ? sanitizeCharacter(pack, payload.character)
    : (before ?? blankCharacter(pack))
  const refused = connection.refuseName(character.name, NAME)
  if (refused) return refuse(refused)
  // Straight from the builder: it starts with all that this very build has.
  if (payload.fresh === true && (sent || created)) {
    character = { ...character, resources: startingPools(pack, character) }
  }
  const looksDifferent = keep(core, { room, owner: seat }, pack, character)
  reply({ character, created, sheet: sheetFor(core, pack, character) })
  core.notifyParty(room, seat, seat)
  if (inFight(room, seat)) core.encounters.push(room)
  if (looksDifferent) core.pushRoom(room)
  if (before?.name !== character.name) core.pushPlayers(room)
  if (payload.fresh === true && sent) core.guideSaw(room, seat, 'character')
  return undefined
}

export function saveForPlayer(
  core: SheetCore,
  connection: Pick<Connection, 'refuseName'>,
  { room, seat }: Here,
  owner: Seat | null,
  sent: unknown,
  reply: Reply<'gm:character:save'>,
): AnswerOf<'gm:character:save'> | undefined {
  const pack = core.packFor(room.systemId)
  if (!pack || !owner?.characters[pack.id]) return refuse('That character isn’t here any more.')
  if (!isRecord(sent) || sent.systemId !== pack.id) {
    return refuse('That character is for another game system.')
  }
  const character: Character = sanitizeCharacter(pack, sent)
  const refused = connection.refuseName(character.name, NAME)
  if (refused) return refuse(refused)
  const looksDifferent = keep(core, { room, owner }, pack, character)
  reply({ character, sheet: sheetFor(core, pack, character) })
  if (owner !== seat) tellOwner(core, owner, pack, character)
  core.notifyParty(room, owner, seat)
  core.pushPlayers(room)
  if (looksDifferent) core.pushRoom(room)
  return undefined
}
