import { expect, test, vi } from 'vitest'
import { diceShow } from '../dice/fixtures/loaded-dice.ts'
import { play } from '../encounter/fixtures/play.ts'
import type { Seat } from '../tables/room.ts'
import { endShortRest, leaveShortRest, rest, spendHitDie } from './rests.ts'

function party(...hitPoints: number[]) {
  const at = play()
  const seats = hitPoints.map((value, i) => {
    const seat = at.sit(['Ann', 'Bob', 'Cay'][i] ?? 'Dan')
    const fields = { class: 'fighter', level: 3 }
    const { resources } = at.build(seat, { fields, attributes: { con: 14 } })
    Object.assign(resources, { hp: { value }, secondWinds: { value: 0 } })
    return seat
  })
  const pool = (seat: Seat | undefined, key: string) =>
    seat?.characters[at.pack.id]?.resources[key]?.value
  const spend = (owner: Seat | undefined, byGM = false) => {
    if (!owner) throw new Error('nobody sits there')
    return spendHitDie(at.core, { room: at.room, by: owner, owner }, { byGM })
  }
  return { ...at, seats, ids: seats.map(({ id }) => id), pool, spend }
}

test('a Short Rest lasts until the last one has decided, and who is down can’t rest', () => {
  const { core, room, seats, ids, log, pool } = party(5, 0, 5)
  const [ann, bob, cay] = seats
  if (!ann || !bob || !cay) throw new Error('three people play')
  expect(rest(core, room, 'short', [...ids, 'nobody'])).toEqual({ ok: true, rested: 2 })
  expect(log()).toEqual([
    "Short Rest. Ann the Bold, Cay the Bold rest. Bob the Bold is at 0 Hit Points and can't rest. Spend Hit Dice or pass in the rest menu.",
  ])
  expect(leaveShortRest(core, room, bob)).toEqual({ error: 'You’re not in a Short Rest.' })
  expect(leaveShortRest(core, room, ann)).toEqual({ ok: true })
  expect(log().at(-1)).toBe('Ann the Bold finishes the Short Rest: Second Winds 1/2.')
  expect(room.shortRest).toMatchObject({ seats: [ann.id, cay.id], pending: [cay.id] })
  expect(endShortRest(core, room)).toEqual({ ok: true })
  expect(pool(cay, 'secondWinds')).toBe(1)
  expect(log().slice(-2)).toEqual([
    'Cay the Bold finishes the Short Rest: Second Winds 1/2.',
    'The Short Rest is over.',
  ])
  expect(room.shortRest).toBeNull()
})

test('a Long Rest restores everybody at once, and the table is redrawn once for all', () => {
  const { core, room, ids, sent, seats, pool } = party(5, 6, 7)
  expect(rest(core, room, 'long', ids)).toEqual({ ok: true, rested: 3 })
  for (const seat of seats) expect(pool(seat, 'hp')).toBeGreaterThan(20)
  expect(sent.filter(({ event }) => event === 'room')).toHaveLength(1)
})

test('Hit Dice are a player’s to spend within the hour, and the GM’s at any time', () => {
  const { core, room, seats, ids, log, pool, spend } = party(5)
  const [ann] = seats
  const closed = { error: 'Hit Dice are spent during a Short Rest — the GM starts one.' }
  expect(spend(ann)).toEqual(closed)
  diceShow(4)
  expect(spend(ann, true)).toEqual({ ok: true, healed: 6 })
  rest(core, room, 'short', ids)
  diceShow(4)
  expect(spend(ann)).toEqual({ ok: true, healed: 6 })
  expect([pool(ann, 'hp'), pool(ann, 'hitDice')]).toEqual([17, 1])
  expect(room.log.at(-1)).toMatchObject({ label: 'Hit Die + 2 → +6 Hit Points', total: 4 })
  expect(log()).toHaveLength(3)
  vi.useFakeTimers({ now: Date.now() + 60 * 60_000 })
  expect(spend(ann)).toEqual(closed)
  vi.useRealTimers()
  diceShow(10)
  spend(ann, true)
  expect(spend(ann, true)).toEqual({ error: 'Ann the Bold has no Hit Dice left.' })
})
