// Words, free rolls and shared cards on their way into the table's log. Chat is never filtered: what may be
// said at a table is the GM's to judge.
import type { Pack } from '../../engine/types.ts'
import { record, text, trimmed } from '../../ground/input/read.ts'
import { type CardList, MAX_CHAT, refuse } from '../../protocol/index.ts'
import { type Connection, SLOW_LITTLE } from '../connection/connection.ts'
import type { Core } from '../core.ts'
import { countHits } from '../dice/hits.ts'
import { rollFormula } from '../dice/roll.ts'
import { maySpeak, mutedNotice } from '../moderation/muted.ts'
import { MAX_ROLL_LABEL, speaker } from '../tables/announce.ts'
import { buildShare, cardLists } from './card.ts'

type ChatCore = Pick<Core, 'broadcast' | 'guideSaw' | 'packFor' | 'packText' | 'resolveCharacter'>

const lists = new WeakMap<Pack, ReadonlyMap<string, CardList>>()

export function registerChatEvents(connection: Connection, core: ChatCore): void {
  connection.on('chat', { who: 'seated', limit: 'general' }, (payload, { room, seat }) => {
    const said = trimmed(payload.text, MAX_CHAT)
    if (!said) return
    if (!maySpeak(room, seat)) {
      connection.notice(mutedNotice(room, seat))
      return
    }
    core.broadcast(room, { type: 'chat', ...speaker(seat), text: said })
    core.guideSaw(room, seat, 'chat')
  })

  connection.on('roll', { who: 'seated', limit: 'general' }, (payload, { room, seat }) => {
    const secret = payload.secret === true
    if (secret && !seat.isGM) {
      connection.notice('Only the GM can roll in secret.')
      return
    }
    const rolled = rollFormula(payload.formula ?? '1d20')
    if ('error' in rolled) {
      connection.notice(`Bad dice formula: ${rolled.error}`)
      return
    }
    const pack = core.packFor(room.systemId)
    // Nobody knows what it was for: the hits are told, and the total stands.
    const hits = pack && countHits(pack, rolled)
    core.broadcast(room, {
      type: 'roll',
      ...speaker(seat),
      label: text(payload.label, MAX_ROLL_LABEL),
      ...rolled,
      ...(hits && { text: hits.text }),
      secret,
      ...(secret && { ownerSeatId: seat.id }),
    })
    core.guideSaw(room, seat, 'roll')
  })

  connection.on(
    'chat:share',
    { who: 'seated', limit: 'general', slow: SLOW_LITTLE },
    (payload, { room, seat }) => {
      if (!maySpeak(room, seat)) return refuse('You are muted at this table.')
      const pack = core.packFor(room.systemId)
      if (!pack) return refuse('This table has no game system loaded.')
      const character = seat.characters[pack.id]
      const sheet = character ? core.resolveCharacter(pack, character) : null
      const shared = buildShare(pack, sheet, record(payload.ref), listsOf(core, pack))
      if (!shared.ok) return shared
      core.broadcast(room, { type: 'link', ...speaker(seat), card: shared.card })
      return { ok: true }
    },
  )
}

/** Read once for each loaded pack. */
function listsOf(core: ChatCore, pack: Pack): ReadonlyMap<string, CardList> {
  const known = lists.get(pack) ?? cardLists(core.packText(pack) || '{}')
  lists.set(pack, known)
  return known
}
