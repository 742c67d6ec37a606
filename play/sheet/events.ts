// What a player does with a character, and what the GM does for one. The GM's deeds change the player's
// character and are announced under the GM's name.

import { list, type Untrusted } from '../../ground/input/read.ts'
import type { Answer } from '../../protocol/index.ts'
import {
  type Connection,
  type Guard,
  SEATED_OR_SLOW,
  SLOW_LITTLE,
} from '../connection/connection.ts'
import type { Here } from '../tables/room.ts'
import { rollAbilityScores } from './ability-scores.ts'
import { cast } from './cast.ts'
import type { Deed, SheetCore } from './deed.ts'
import { levelUp } from './level-up.ts'
import { endShortRest, leaveShortRest, rest, spendHitDie } from './rests.ts'
import { rollFor } from './roll.ts'
import { NOT_HERE, saveForPlayer, saveOwn } from './save.ts'

const GM_ONLY = 'Only the GM can do that.'
const FOR_A_PLAYER: Guard = { who: 'gm', refusal: GM_ONLY, limit: 'general', slow: GM_ONLY }
const ONLY_GM_RESTS = 'Only the GM can call a rest.'

export function registerSheetEvents(connection: Connection, core: SheetCore): void {
  /** A refusal of a deed is also said as a notice, where the log shows it. */
  const told = <T>(answer: Answer<T>): Answer<T> => {
    if ('error' in answer) connection.notice(answer.error)
    return answer
  }
  const own = ({ room, seat }: Here): Deed => ({ room, by: seat, owner: seat })
  const forPlayer = <T>(
    { room, seat }: Here,
    { seatId }: Untrusted,
    act: (deed: Deed) => Answer<T>,
  ): Answer<T> => {
    const owner = connection.seatById(seatId)
    return told(owner ? act({ room, by: seat, owner }) : NOT_HERE)
  }
  const roll = (deed: Deed, payload: Untrusted): void => {
    const refused = rollFor(core, deed, payload)
    if (refused !== null) connection.notice(refused)
  }

  connection.on(
    'character:save',
    {
      who: 'seated',
      limit: 'saves',
      slow: 'Saving too fast — your last change will go with the next one.',
    },
    (payload, here) => saveOwn(core, own(here), payload),
  )
  connection.on(
    'gm:character:save',
    {
      who: 'gm',
      refusal: 'Only the GM can change someone else’s character.',
      limit: 'saves',
      slow: 'Saving too fast.',
    },
    ({ seatId, character }, { room, seat }) => {
      const owner = connection.seatById(seatId)
      return owner ? saveForPlayer(core, { room, by: seat, owner }, character) : NOT_HERE
    },
  )

  connection.on('character:levelUp', SEATED_OR_SLOW, (payload, here) =>
    told(levelUp(core, own(here), payload)),
  )
  connection.on('gm:character:levelUp', FOR_A_PLAYER, (payload, here) =>
    forPlayer(here, payload, (deed) => levelUp(core, deed, payload)),
  )
  connection.on('character:spendHitDie', SEATED_OR_SLOW, (_payload, here) =>
    told(spendHitDie(core, own(here), { byGM: false })),
  )
  connection.on('gm:character:spendHitDie', FOR_A_PLAYER, (payload, here) =>
    forPlayer(here, payload, (deed) => spendHitDie(core, deed, { byGM: true })),
  )
  connection.on('character:cast', SEATED_OR_SLOW, (payload, here) =>
    told(cast(core, own(here), payload)),
  )
  connection.on('gm:character:cast', FOR_A_PLAYER, (payload, here) =>
    forPlayer(here, payload, (deed) => cast(core, deed, payload)),
  )

  connection.on('character:roll', { who: 'seated', limit: 'general' }, (payload, here) =>
    roll(own(here), payload),
  )
  connection.on('gm:character:roll', { who: 'gm', limit: 'general' }, (payload, { room, seat }) => {
    const owner = connection.seatById(payload.seatId)
    if (owner) roll({ room, by: seat, owner }, payload)
  })
  connection.on(
    'builder:roll',
    { who: 'seated', limit: 'general', slow: SLOW_LITTLE },
    (_payload, here) => rollAbilityScores(core, own(here)),
  )

  connection.on(
    'gm:rest',
    { who: 'gm', refusal: ONLY_GM_RESTS, limit: 'general', slow: ONLY_GM_RESTS },
    ({ kind, seatIds }, { room }) =>
      rest(
        core,
        room,
        kind === 'short' ? 'short' : 'long',
        list(seatIds).filter((id) => typeof id === 'string'),
      ),
  )
  connection.on('gm:rest:end', { who: 'gm', refusal: GM_ONLY }, (_payload, { room }) =>
    endShortRest(core, room),
  )
  connection.on('character:finishRest', { who: 'seated' }, (_payload, { room, seat }) =>
    leaveShortRest(core, room, seat),
  )
}
