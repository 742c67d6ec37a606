// What happens when a page connects: it belongs to the relay, or it is given its events.
import { registerChatEvents } from './chat/events.ts'
import { registerLabelEvents } from './chat/label-events.ts'
import { Connection } from './connection/connection.ts'
import type { Core, RelayDoor, TableSocket } from './core.ts'
import { registerEncounterEvents } from './encounter/events.ts'
import { registerSceneEvents } from './map/scene-events.ts'
import { registerTokenEvents } from './map/token-events.ts'
import { registerWallEvents } from './map/wall-events.ts'
import { registerModerationEvents } from './moderation/events.ts'
import { registerMusicEvents } from './music/events.ts'
import { registerRulesEvent } from './packs/events.ts'
import { registerPartyEvents } from './pot/events.ts'
import { registerGiveEvent } from './seating/give-seat.ts'
import { registerJoinEvent } from './seating/join.ts'
import { registerSettingEvents } from './seating/setting-events.ts'
import { registerTableEvents } from './seating/table-events.ts'
import { registerSheetEvents } from './sheet/events.ts'

export function openConnection(socket: TableSocket, core: Core, relay: RelayDoor): void {
  socket.on('alive', (answer: unknown) => {
    if (typeof answer === 'function') answer()
  })
  // Asked first: a relayed player's events belong to another machine's table.
  if (relay.adoptPlayer(socket)) return
  socket.data.account = core.accounts.accountFor(socket.handshake.headers.cookie)
  const connection = new Connection(socket)
  registerJoinEvent(connection, core)
  registerTableEvents(connection, core)
  registerRulesEvent(connection, core)
  registerSettingEvents(connection, core)
  registerModerationEvents(connection, core)
  registerGiveEvent(connection, core)
  registerTokenEvents(connection, core)
  registerWallEvents(connection, core)
  registerSceneEvents(connection, core)
  registerLabelEvents(connection, core)
  registerSheetEvents(connection, core)
  registerEncounterEvents(connection, core)
  registerMusicEvents(connection, core)
  registerPartyEvents(connection, core)
  registerChatEvents(connection, core)

  connection.onEnd(() => {
    const { room, seat } = connection
    if (room && seat) core.presence.dropped(room, seat, socket.id)
    core.restart.maybeEarly()
  })
}
