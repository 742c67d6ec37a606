// The table that the server puts up by itself. Everybody who joins it gets a guide of their own, whose lines
// reach nobody else and are never logged.
import { randomBytes } from 'node:crypto'
import { TABLES_DIR } from '../../ground/files/folders.ts'
import { GUIDE_ID, type SeatId } from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import { dropImage } from '../map/images.ts'
import { type Room, type Seat, seatById } from '../tables/room.ts'
import { begin, did, finished, type GuideAction, type GuideState, STEPS } from './guide.ts'

export const TUTORIAL_ID = 'realm-of-tutorial'
export const TUTORIAL_NAME = 'Realm of Tutorial'
export const TUTORIAL_SYSTEM = 'srd-5-2'

/** So that the guide doesn't talk over a table that is still drawing itself. */
const FIRST_WORDS_MS = 900

export function makeGuides(core: Pick<Core, 'io'>): Pick<Core, 'startGuide' | 'guideSaw'> {
  const guides = new Map<SeatId, { state: GuideState; wandered: number }>()

  function says(seat: Seat, lines: string[]): void {
    if (!seat.socketId) return
    for (const text of lines) {
      const at = Date.now()
      core.io.to(seat.socketId).emit('event', {
        id: `guide-${at}-${randomBytes(3).toString('hex')}`,
        at,
        type: 'chat',
        from: 'Guide',
        fromId: GUIDE_ID,
        color: '#d4a932',
        text,
      })
    }
  }

  return {
    startGuide(room, seat) {
      if (!room.tutorial || seat.isGM) return
      const { state, say } = begin()
      const guide = { state, wandered: 0 }
      guides.set(seat.id, guide)
      setTimeout(() => {
        // A page that was reloaded meanwhile has a new guide, who speaks for itself.
        if (guides.get(seat.id) === guide) says(seat, say)
      }, FIRST_WORDS_MS).unref()
    },
    guideSaw(room: Room, seat: Seat, action: GuideAction) {
      const guide = guides.get(seat.id)
      if (!room.tutorial || !guide || finished(guide.state)) return
      const step = STEPS.find(({ id }) => id === guide.state.step)
      guide.wandered = step?.waitFor === action ? 0 : guide.wandered + 1
      const turn = did(guide.state, action, { wanderCount: guide.wandered })
      guide.state = turn.state
      says(seat, turn.say)
    },
  }
}

export type TutorialCore = Pick<Core, 'findRoom' | 'createRoom' | 'packFor' | 'saveTable'>

/** Puts the tutorial table up, or back to what it must be; nothing there is permanent. */
export function openTutorial(core: TutorialCore): void {
  const room = core.findRoom(TUTORIAL_ID)
  if (!room) {
    const made = core.createRoom(TUTORIAL_ID, {
      systemId: TUTORIAL_SYSTEM,
      name: TUTORIAL_NAME,
      listed: true,
      tutorial: true,
    })
    console.log(`  ${TUTORIAL_NAME}: created, on ${made.systemId}`)
    return
  }
  room.tutorial = true
  room.name = TUTORIAL_NAME
  room.listed = true
  room.password = null
  room.systemId = core.packFor(TUTORIAL_SYSTEM)?.id ?? room.systemId
  // Earlier visitors' names would be taken for good, and what they left lie there for ever: nobody is its GM.
  for (const [token, seat] of room.seats) {
    if (seat.socketId) continue
    room.seats.delete(token)
    dropImage(core, TABLES_DIR, room, seat.portrait?.file)
  }
  room.tokens = room.tokens.filter(({ seatId }) => seatId === null || seatById(room, seatId))
  room.encounter = null
  room.party = null
  room.log = []
  core.saveTable(room)
  console.log(`  ${TUTORIAL_NAME}: open, on ${room.systemId}`)
}
