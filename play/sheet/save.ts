import { startingPools } from '../../engine/character/blank.ts'
import { blankCharacter, sanitizeCharacter } from '../../engine/index.ts'
import { isRecord, type Untrusted } from '../../ground/input/read.ts'
import { refuseName } from '../../ground/language/language.ts'
import { type AnswerOf, refuse } from '../../protocol/index.ts'
import { changeCharacter, sheetFor } from './change-character.ts'
import type { Deed, SheetCore } from './deed.ts'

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
): AnswerOf<'character:save'> {
  const pack = core.packFor(room.systemId)
  if (!pack) return refuse('This table has no game system installed.')
  const sent = isRecord(payload.character) && payload.character.systemId === pack.id
  const before = owner.characters[pack.id]
  const created = !sent && !before
  let changed = sent ? sanitizeCharacter(pack, payload.character) : (before ?? blankCharacter(pack))
  const refused = refuseName(changed.name, NAME)
  if (refused) return refuse(refused)
  // Straight from the builder: it starts with all that this very build has.
  const isBuilt = payload.fresh === true && (sent || created)
  if (isBuilt) changed = { ...changed, resources: startingPools(pack, changed) }
  const character = changeCharacter(core, room, owner, changed, owner, isBuilt)
  if (payload.fresh === true && sent) core.guideSaw(room, owner, 'character')
  return { character, created, sheet: sheetFor(core, pack, character) }
}

export function saveForPlayer(
  core: SheetCore,
  { room, by, owner }: Deed,
  sent: unknown,
): AnswerOf<'gm:character:save'> {
  const pack = core.packFor(room.systemId)
  if (!pack || !owner.characters[pack.id]) return NOT_HERE
  if (!isRecord(sent) || sent.systemId !== pack.id) {
    return refuse('That character is for another game system.')
  }
  const changed = sanitizeCharacter(pack, sent)
  const refused = refuseName(changed.name, NAME)
  if (refused) return refuse(refused)
  const character = changeCharacter(core, room, owner, changed, by)
  return { character, sheet: sheetFor(core, pack, character) }
}
