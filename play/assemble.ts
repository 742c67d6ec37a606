// Ties the parts of the server together into the one record that all of them are handed. A part may call any
// other once start-up is over; while it runs, only what was built before it.
import { sheetOf } from '../engine/character/sheet-cache.ts'
import { makeKeyLimiter } from '../ground/limits/rate-limiter.ts'
import type { Milliseconds } from '../protocol/index.ts'
import type {
  Accounts,
  ContentDoor,
  Core,
  Encounters,
  Party,
  PresenceKeeper,
  RestartScheduler,
  TableIo,
  TicketDesk,
} from './core.ts'
import { type PackRegistry, whyUnloaded } from './packs/registry.ts'
import { playFx } from './seen/play-fx.ts'
import { pushRoom } from './seen/push-room.ts'
import * as views from './seen/room-view.ts'
import { situationsFor } from './seen/situations.ts'
import { giveBack, tellOwner } from './sheet/change-character.ts'
import { tablesOf } from './store/owned.ts'
import { deleteTable, flushAll, loadTable, saveTable } from './store/store.ts'
import * as announce from './tables/announce.ts'
import { gamesList } from './tables/games-list.ts'
import { fewATick, type Later, onceATick } from './tables/once-a-tick.ts'
import * as partySheets from './tables/party-sheets.ts'
import { markOffline } from './tables/presence.ts'
import { createRoom, findRoom } from './tables/registry.ts'
import type { Room } from './tables/room.ts'
import * as seats from './tables/seats.ts'
import { stopTable } from './tables/stop.ts'
import { openTutorial, TUTORIAL_ID } from './tutorial/table.ts'

/** What start-up builds in its own order and fills in as it goes. */
export interface Parts {
  io: TableIo
  rooms: Map<string, Room>
  packs: PackRegistry
  accounts: Accounts
  content: ContentDoor
  tickets: TicketDesk
  restart: RestartScheduler
  presence: PresenceKeeper
  encounters: Encounters
  party: Party
  guides: Pick<Core, 'startGuide' | 'guideSaw'>
}

/** Reads a part when it is needed, never before it was built. */
export type Lazy<T> = { readonly [K in keyof T]: () => T[K] }

/** For the list of a table's people while they come and go without end. It would fill everybody's line. */
const PAUSE: Milliseconds = 250

export function assemble(parts: Lazy<Parts>, later: Later = setImmediate): Core {
  const gathered: Core['gathered'] = (push) => onceATick(push, later)
  // Also while a crowd sits down: a GM's page loses a sheet that comes before the list names its player.
  const isCalm = makeKeyLimiter(200, 2)
  const core: Core = {
    get io() {
      return parts.io()
    },
    get rooms() {
      return parts.rooms()
    },
    get accounts() {
      return parts.accounts()
    },
    get content() {
      return parts.content()
    },
    get tickets() {
      return parts.tickets()
    },
    get restart() {
      return parts.restart()
    },
    get presence() {
      return parts.presence()
    },
    get encounters() {
      return parts.encounters()
    },
    get party() {
      return parts.party()
    },

    packs: () => parts.packs().state().packs,
    packFor: (id) => parts.packs().packFor(id),
    whyUnloaded: (id) => whyUnloaded(parts.packs().state(), id),
    packText: (pack) => parts.packs().textOf(pack),
    rulesFor: (pack) => parts.packs().rulesFor(pack),
    bestiaryFor: (pack) => parts.packs().bestiaryFor(pack),
    publicSheet: (sheet, pack) => parts.packs().publicSheet(sheet, pack),
    resolveCharacter: sheetOf,
    startablePacks: (account) =>
      core.packs().filter((pack) => parts.content().maySee(pack, account)),

    createRoom: (id, wanted) => createRoom({ ...registry, rooms: core.rooms }, id, wanted),
    findRoom: (id) => findRoom({ ...registry, rooms: core.rooms }, id),
    nameTaken: seats.nameTaken,
    hostOf: seats.hostOf,
    tierOfSeat: (seat) => seats.tierOfSeat(core, seat),
    hostTier: (room) => seats.hostTier(core, room),
    publicSeat: (seat, room) => seats.publicSeat(core, seat, room),
    playerList: (room) => seats.playerList(core, room),
    removeSeat: (room, seat, why) => seats.removeSeat(core, room, seat, why),
    stopTable(id, by) {
      const stopped = stopTable(core, id, by)
      // The tutorial is for whoever comes next, and nobody could open it again.
      if (stopped.ok && id === TUTORIAL_ID) openTutorial(core)
      return stopped
    },
    saveTable,
    deleteTable,
    flushAll,
    gamesList: () => gamesList(core),
    tablesOf: (accountId) => tablesOf(core, accountId),

    broadcast: (room, line) => announce.broadcast(core, room, line),
    viewFor: announce.viewFor,
    gathered,
    pushRoom: gathered((room) => pushRoom(core, room)),
    pushPlayers: onceATick(
      (room) => announce.pushPlayers(core, room),
      (push, room) => (isCalm(room.id) ? later(push) : setTimeout(push, PAUSE).unref()),
    ),
    partyFor: (room, gm, small) => partySheets.partyFor(core, room, gm, small),
    sendEntry: (room, gm, seat) => partySheets.sendEntry(core, room, gm, seat),
    giveBack: fewATick((room, seat) => giveBack(core, room, seat), gathered, 1),
    tellOwner: fewATick((room, seat) => tellOwner(core, room, seat), gathered),
    notifyParty: partySheets.partyNotifier(gathered, (room, changed, by) =>
      partySheets.notifyParty(core, room, changed, by),
    ),

    roomInfo: (room, seat) => views.roomInfo(core, room, seat),
    hurtOf: (room, seatId) => views.hurtOf(core, room, seatId),
    combatantFor: views.combatantFor,
    playFx: (room, actor, kind, targetId) => playFx(core, room, actor, kind, targetId),
    situationsFor: (room, seat, targetId, ranged) =>
      situationsFor(core, room, seat, targetId, ranged),

    markOffline: (room, seat, connectionId) => markOffline(core, room, seat, connectionId),
    startGuide: (room, seat) => parts.guides().startGuide(room, seat),
    guideSaw: (room, seat, action) => parts.guides().guideSaw(room, seat, action),
  }
  const registry = {
    packs: core.packs,
    packFor: core.packFor,
    saveTable,
    loadTable,
    giveBack: core.giveBack,
  }
  return core
}
