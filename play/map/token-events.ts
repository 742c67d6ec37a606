import { text } from '../../ground/input/read.ts'
import { refuse } from '../../protocol/index.ts'
import type { Connection } from '../connection/connection.ts'
import type { Core } from '../core.ts'
import { combatantFinder } from '../tables/combatants.ts'
import { type MapCore, pushMap } from './push-map.ts'
import { surfaceFor } from './scenes.ts'
import {
  addToken,
  mayMove,
  moveToken,
  removeToken,
  setTokenElevation,
  setTokenSize,
} from './tokens.ts'

export function registerTokenEvents(
  connection: Connection,
  core: MapCore & Pick<Core, 'encounters'>,
): void {
  connection.on(
    'map:token:add',
    { who: 'gm', refusal: 'Only the GM can put tokens on the map.', limit: 'general' },
    (payload, { room, seat }) => {
      const refusal = connection.refuseName(payload.label, 'That token name')
      if (refusal) return refuse(refusal)
      // Whoever of the fight stands on the table has a namesake on the map that is being prepared.
      const combatantOf = combatantFinder(room)
      const isThere = room.tokens.some((token) => combatantOf(token)?.id === payload.combatantId)
      const added = addToken(
        surfaceFor(room, seat),
        isThere ? { ...payload, combatantId: null } : payload,
      )
      if (added.ok) pushMap(core, room)
      return added
    },
  )

  // Without a limit: a token that is dragged sends its way in small steps.
  const notYours = 'That isn’t yours to move.'
  connection.on(
    'map:token:move',
    { who: 'seated', refusal: notYours },
    (payload, { room, seat }) => {
      const surface = surfaceFor(room, seat)
      const id = text(payload.id)
      if (!mayMove(surface, seat, id)) return refuse(notYours)
      const moved = moveToken(surface, id, payload.x, payload.y)
      if (!moved.ok) return moved
      pushMap(core, room)
    },
  )

  connection.on(
    'map:token:remove',
    { who: 'gm', refusal: 'Only the GM can take tokens off the map.' },
    (payload, { room, seat }) => {
      if (!removeToken(surfaceFor(room, seat), text(payload.id))) {
        return refuse('That token isn’t on this map any more.')
      }
      pushMap(core, room)
    },
  )

  connection.on(
    'map:token:size',
    { who: 'seated', refusal: 'Take a seat first.' },
    (payload, { room, seat }) => {
      const surface = surfaceFor(room, seat)
      const id = text(payload.id)
      if (!mayMove(surface, seat, id)) return refuse('That isn’t your token.')
      const allowed = seat.isGM ? null : core.encounters.sizesFor(room, seat.id)
      const sized = setTokenSize(surface, id, payload.size, allowed)
      if (!sized.ok) return sized
      pushMap(core, room)
    },
  )

  connection.on(
    'map:token:elevation',
    { who: 'gm', refusal: 'Only the GM sets how high something is.' },
    (payload, { room, seat }) => {
      const raised = setTokenElevation(surfaceFor(room, seat), text(payload.id), payload.feet)
      if (!raised.ok) return raised
      pushMap(core, room)
    },
  )
}
