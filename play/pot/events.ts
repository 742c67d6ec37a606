import { text } from '../../ground/input/read.ts'
import { refuse } from '../../protocol/index.ts'
import { type Connection, type Guard, SEATED_OR_SLOW } from '../connection/connection.ts'
import type { Core } from '../core.ts'

export function registerPartyEvents(connection: Connection, core: Pick<Core, 'party'>): void {
  const { party } = core

  connection.on('party:add', SEATED_OR_SLOW, (payload, { room, seat }) =>
    party.addToPot(room, seat, payload),
  )
  connection.on('party:take', SEATED_OR_SLOW, (payload, { room, seat }) =>
    party.takeFromPot(room, seat, { id: text(payload.id), listKey: payload.list }),
  )
  connection.on('shop:buy', SEATED_OR_SLOW, (payload, { room, seat }) =>
    party.buy(room, seat, { id: text(payload.id) }),
  )

  connection.on(
    'party:drop',
    onlyGM('Only the GM can throw something away.'),
    (payload, { room }) => party.dropFromPot(room, text(payload.id)),
  )
  connection.on('party:divide', onlyGM('Only the GM can split the pot.'), (payload, { room }) =>
    party.divide(room, payload.seatIds),
  )
  connection.on('party:give', onlyGM('Only the GM can hand things out.'), (payload, { room }) => {
    const seat = connection.seatById(text(payload.seatId))
    return seat ? party.give(room, seat, payload) : refuse('Nobody is sitting there.')
  })
  connection.on('shop:set', onlyGM('Only the GM keeps the shop.'), (payload, { room }) =>
    party.setShop(room, payload),
  )

  const awards = onlyGM('Only the GM hands out experience.')
  connection.on('xp:award', awards, (payload, { room }) =>
    party.awardXp(room, payload.seatIds, payload.each, payload.why),
  )
  connection.on('xp:encounter', awards, (_payload, { room }) => ({
    ok: true,
    ...party.encounterXp(room),
  }))
}

function onlyGM(refusal: string): Guard {
  return { who: 'gm', refusal }
}
