// The GM's library of maps, the stairs between them, and what the whole table sees of the one that is out.

import { TABLES_DIR } from '../../ground/files/folders.ts'
import { text } from '../../ground/input/read.ts'
import { refuse } from '../../protocol/index.ts'
import type { Connection, Guard } from '../connection/connection.ts'
import type { Core } from '../core.ts'
import type { Room } from '../tables/room.ts'
import { dropImage } from './images.ts'
import { type MapCore, pushMap } from './push-map.ts'
import {
  addScene,
  editScene,
  removeScene,
  renameScene,
  showScene,
  stash,
  storeScene,
} from './scenes.ts'
import { addStair, removeStair, sendToken, useStair } from './stairs.ts'

const KEEPS_MAPS: Guard = { who: 'gm', refusal: 'Only the GM keeps the maps.' }
const BUILDS_STAIRS: Guard = { who: 'gm', refusal: 'Only the GM builds the stairs.' }

export function registerSceneEvents(
  connection: Connection,
  core: MapCore & Pick<Core, 'broadcast' | 'roomInfo'>,
): void {
  const announce = (room: Room, sentence: string) => {
    core.broadcast(room, { type: 'system', text: sentence })
  }

  connection.on(
    'map:clear',
    { who: 'gm', refusal: 'Only the GM can clear the map.' },
    (_payload, { room }) => {
      dropImage(core, TABLES_DIR, room, room.map?.file)
      Object.assign(room, { map: null, tokens: [], walls: [], lights: [] })
      stash(room)
      pushMap(core, room)
      announce(room, 'The GM cleared the map.')
    },
  )

  connection.on('map:scene:add', KEEPS_MAPS, (payload, { room, seat }) => {
    const refusal = connection.refuseName(payload.label, 'That map name')
    if (refusal) return refuse(refusal)
    const inUse = room.map !== null || room.tokens.length > 0 || room.walls.length > 0
    // The players' map must not go blank while the GM draws the next one.
    const add = inUse ? storeScene : addScene
    const added = add(room, { label: payload.label })
    if (!added.ok) return added
    const { id } = added.scene
    if (inUse) editScene(room, seat, id)
    pushMap(core, room)
    return { ok: true, id, editing: inUse ? id : null }
  })

  connection.on(
    'map:scene:show',
    { who: 'gm', refusal: 'Only the GM chooses the map.' },
    (payload, { room, seat }) => {
      const shown = showScene(room, text(payload.id), seat)
      if (!shown.ok) return shown
      pushMap(core, room)
      announce(room, `The GM put out ${shown.scene.label}.`)
    },
  )

  connection.on('map:scene:rename', KEEPS_MAPS, (payload, { room }) => {
    const refusal = connection.refuseName(payload.label, 'That map name')
    if (refusal) return refuse(refusal)
    const renamed = renameScene(room, text(payload.id), payload.label)
    if (!renamed.ok) return renamed
    pushMap(core, room)
  })

  connection.on('map:scene:remove', KEEPS_MAPS, (payload, { room }) => {
    const gone = removeScene(room, text(payload.id))
    if (!gone.ok) return gone
    dropImage(core, TABLES_DIR, room, gone.file)
    pushMap(core, room)
  })

  connection.on('map:scene:edit', KEEPS_MAPS, (payload, { room, seat }) => {
    const edited = editScene(room, seat, text(payload.id))
    if (edited.ok) connection.socket.emit('room', core.roomInfo(room, seat))
    return edited
  })

  connection.on(
    'map:token:send',
    { who: 'gm', refusal: 'Only the GM moves someone between maps.' },
    (payload, { room }) => {
      const sent = sendToken(room, text(payload.tokenId), text(payload.stairId))
      if (!sent.ok) return sent
      pushMap(core, room)
      const how = { up: 'goes up', down: 'goes down', across: 'goes through' }[sent.direction]
      announce(room, `${sent.token.label} ${how} to ${sent.to}.`)
    },
  )

  connection.on('map:stair:add', BUILDS_STAIRS, (payload, { room }) => {
    const refusal = connection.refuseName(payload.label, 'That sign')
    if (refusal) return refuse(refusal)
    const added = addStair(room, payload)
    if (!added.ok) return added
    pushMap(core, room)
    return { ok: true, id: added.stair.id }
  })

  connection.on('map:stair:remove', BUILDS_STAIRS, (payload, { room }) => {
    const removed = removeStair(room, text(payload.id))
    if (!removed.ok) return removed
    pushMap(core, room)
  })

  connection.on(
    'map:stair:use',
    { who: 'gm', refusal: 'Ask the GM to take the party up.' },
    (payload, { room }) => {
      const used = useStair(room, text(payload.id))
      if (!used.ok) return used
      pushMap(core, room)
      announce(room, `The party moves to ${used.scene.label}.`)
    },
  )

  connection.on(
    'map:fog:set',
    { who: 'gm', refusal: 'Only the GM switches the fog.' },
    (payload, { room }) => {
      room.fog = payload.on !== false
      pushMap(core, room)
      announce(
        room,
        room.fog
          ? 'The GM turned the fog of war on.'
          : 'The GM turned the fog of war off: everyone sees the whole map.',
      )
      return { ok: true, fogOn: room.fog }
    },
  )
}
