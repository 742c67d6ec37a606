// Spells and potions that make somebody larger or smaller. The player changes the token; the effect only lets
// them, and what it let them take goes with it.
import { number } from '../../ground/input/read.ts'
import { MAX_TOKEN_SIZE, type SeatId } from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import { mapsOf, type Room } from '../tables/room.ts'
import { combatantOfSeat, effectEntry } from './tracker.ts'

type Game = Pick<Core, 'packFor' | 'rulesFor'>

/** The sizes a seat's token may take: its own, and every one that an effect grants. */
export function sizesFor(core: Game, room: Room, seatId: SeatId): number[] {
  const token = room.tokens.find((each) => each.seatId === seatId)
  const natural = token?.baseSize ?? token?.size ?? 1
  return [...new Set([natural, ...sizesGranted(core, room, seatId)])].sort((a, b) => a - b)
}

function sizesGranted(core: Game, room: Room, seatId: SeatId): number[] {
  return (combatantOfSeat(room, seatId)?.effects ?? []).flatMap((effect) => {
    const size = Math.round(number(effectEntry(core, room, effect)?.size) ?? 0)
    return size >= 1 && size <= MAX_TOKEN_SIZE ? [size] : []
  })
}

/** Gives tokens their own size back where no effect grants the one they took. Answers whether any changed. */
export function returnSizes(core: Game, room: Room): boolean {
  const outgrown = mapsOf(room)
    .flatMap(({ tokens }) => tokens)
    .filter(
      ({ sizeLent, seatId, size }) =>
        sizeLent && !(seatId && sizesGranted(core, room, seatId).includes(size)),
    )
  for (const token of outgrown) {
    token.size = token.baseSize ?? 1
    delete token.sizeLent
  }
  return outgrown.length > 0
}
