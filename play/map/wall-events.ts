// Walls, doors, lights and the grid: what a map is made of.

import { text } from '../../ground/input/read.ts'
import { type Answer, refuse } from '../../protocol/index.ts'
import type { Connection, Guard } from '../connection/connection.ts'
import type { Core } from '../core.ts'
import { rollFormula } from '../dice/roll.ts'
import type { Here } from '../tables/room.ts'
import { canReachDoor, pickLock, setDoor, setLock } from './doors.ts'
import { setGrid } from './grid.ts'
import { heightOf } from './height.ts'
import { setLights } from './lights.ts'
import { type MapCore, pushMap } from './push-map.ts'
import { surfaceFor } from './scenes.ts'
import { addWall, moveWall, removeWall } from './walls.ts'

const AT_A_DOOR: Guard = {
  who: 'seated',
  refusal: 'Take a seat first.',
  limit: 'general',
  limitFirst: true,
}

const USUAL_PICK = '1d20'
const MAX_NOTATION = 40

export function registerWallEvents(
  connection: Connection,
  core: MapCore & Pick<Core, 'broadcast'>,
): void {
  connection.on(
    'map:wall:add',
    { who: 'gm', refusal: 'Only the GM can build walls.', limit: 'general' },
    (payload, { room, seat }) => {
      const surface = surfaceFor(room, seat)
      const added = addWall(surface, payload, heightOf(room.id, surface))
      if (added.ok) pushMap(core, room)
      return added
    },
  )

  connection.on(
    'map:wall:move',
    { who: 'gm', refusal: 'Only the GM builds the walls.', limit: 'general' },
    (payload, { room, seat }) => {
      const surface = surfaceFor(room, seat)
      const tall = heightOf(room.id, surface)
      const moved = moveWall(surface, text(payload.id), payload, tall)
      if (!moved.ok) return moved
      pushMap(core, room)
    },
  )

  connection.on(
    'map:wall:remove',
    { who: 'gm', refusal: 'Only the GM can take walls down.' },
    (payload, { room, seat }) => {
      removeWall(surfaceFor(room, seat), text(payload.id))
      pushMap(core, room)
    },
  )

  connection.on('map:door:set', AT_A_DOOR, (payload, { room, seat }) => {
    const id = text(payload.id)
    const reached = reachDoor({ room, seat }, id)
    if (!reached.ok) return reached
    const surface = surfaceFor(room, seat)
    const set = setDoor(surface, id, payload.open === true)
    if (!set.ok) return set
    pushMap(core, room)
    // Nobody is told of a map that the GM is still preparing.
    if (surface === room) {
      const verb = set.door.open ? 'opened' : 'closed'
      core.broadcast(room, { type: 'system', text: `${seat.name} ${verb} a door.` })
    }
  })

  connection.on(
    'map:door:lock',
    { who: 'gm', refusal: 'Only the GM can work the locks.' },
    (payload, { room, seat }) => {
      const locked = payload.locked === true
      const set = setLock(surfaceFor(room, seat), text(payload.id), locked, payload.pickDC)
      if (!set.ok) return set
      pushMap(core, room)
    },
  )

  connection.on('map:door:pick', AT_A_DOOR, (payload, { room, seat }) => {
    const id = text(payload.id)
    const reached = reachDoor({ room, seat }, id)
    if (!reached.ok) return reached
    const asked = payload.roll
    const notation = typeof asked === 'string' && asked.length <= MAX_NOTATION ? asked : USUAL_PICK
    const rolled = rollFormula(notation)
    if ('error' in rolled) return refuse(rolled.error)
    const surface = surfaceFor(room, seat)
    const tried = pickLock(surface, id, rolled.total)
    if (!tried.ok) return tried
    pushMap(core, room)
    const { picked } = tried
    if (surface === room) {
      const { name } = seat
      core.broadcast(room, {
        type: 'roll',
        label: 'Pick the lock',
        from: name,
        fromId: seat.id,
        color: seat.color,
        secret: false,
        ...rolled,
        // The lock's difficulty is told to nobody: only that it held.
        text: picked ? `${name} picks the lock.` : `${name} tries the lock, and it doesn't budge.`,
        who: name,
        seatId: seat.id,
        notation,
      })
    }
    return { ok: true, picked, total: rolled.total }
  })

  connection.on(
    'map:grid:set',
    { who: 'gm', refusal: 'Only the GM sets the grid.' },
    (payload, { room, seat }) => {
      const grid = setGrid(surfaceFor(room, seat), payload)
      pushMap(core, room)
      return { ok: true, grid }
    },
  )

  connection.on(
    'map:light:set',
    { who: 'gm', refusal: 'Only the GM sets the lighting.' },
    (payload, { room, seat }) => {
      const surface = surfaceFor(room, seat)
      const set = setLights(surface, payload)
      if (!set.ok) return set
      pushMap(core, room)
      return { ok: true, lights: surface.lights, lighting: surface.lighting }
    },
  )
}

/** Players go to a door, always one on the table. The GM needn't. */
function reachDoor({ room, seat }: Here, id: string): Answer {
  return seat.isGM ? { ok: true } : canReachDoor(room, seat, id)
}
