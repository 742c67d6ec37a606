import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTables, type Tables } from '../../tests/open-tables.ts'
import type { Player } from '../../tests/player.ts'
import { hero } from '../../tools/srd/test-hero.ts'
import { place, sit } from '../map/fixtures/table.ts'
import type { Room } from '../tables/room.ts'

let tables: Tables
beforeAll(async () => {
  tables = await openTables()
  tables.signIn({ tier: 'ultimate' })
})
afterAll(() => tables.close())

const { character } = hero({ class: 'wizard', level: 3 })
const mira = { ...character, name: 'Mira' }

/** Ann hosts a table of these rules. */
async function host(roomId: string): Promise<{ room: Room; gm: Player }> {
  const gm = await tables.sitDown('Ann', { roomId, systemId: 'srd-5-2' })
  const room = tables.rooms.get(roomId)
  if (!room) throw new Error('the table was not opened')
  return { room, gm }
}

const sendAway = (gm: Player, whom: Player, action = 'kick') =>
  gm.ask('gm:moderate', { action, seatId: whom.reply.you.id })

test('whoever is sent away finds character and token again, but no GM’s rights, once there is a place', async () => {
  const { room, gm } = await host('hall')
  const bo = await tables.sitDown('Bo', { roomId: 'hall' })
  await bo.ask('character:save', { character: mira })
  const { id } = bo.reply.you
  place(room, 'Bo', { seatId: id })
  await gm.ask('gm:cogm', { seatId: id, on: true })
  room.maxPlayers = 2
  await sendAway(gm, bo)

  const cy = await tables.sitDown('Cy', { roomId: 'hall' })
  expect(JSON.stringify([cy.reply, await gm.ask('gm:party')])).not.toContain('Mira')
  const back = { roomId: 'hall', token: bo.token }
  expect(await tables.refusal({ ...back, name: 'Bo' })).toMatchObject({ code: 'full' })
  await sendAway(gm, cy)
  const again = await tables.sitDown('Bo', back)
  expect(again.reply.you).toMatchObject({ id, isGM: false, coGM: false, character: 'Mira' })
  // The copy that their browser keeps isn't asked for.
  expect(await again.ask('character:save', { character: null })).toMatchObject({ created: false })
  // Cy had made nothing, and nothing is kept of that.
  expect(room.setAside.size).toBe(0)
})

test('a character that looks blank because its rules are broken is kept', async () => {
  const { room, gm } = await host('shed')
  const bo = await tables.sitDown('Bo', { roomId: 'shed' })
  await bo.ask('character:save', { character: null })
  const seat = room.seats.get(bo.token)
  const species = { fields: { species: 'selkie' } }
  const made = seat?.characters['srd-5-2']
  if (seat && made)
    seat.asMade['srd-5-2'] = { ...made, fields: { ...made.fields, species: 'selkie' } }
  await sendAway(gm, bo)
  expect([...room.setAside.values()]).toMatchObject([{ asMade: { 'srd-5-2': species } }])
})

test('a full house keeps no more than five hundred seats, and forgets the banned first', async () => {
  const { room, gm } = await host('barn')
  const sent = async (name: string, action: string) => {
    const guest = await tables.sitDown(name, { roomId: 'barn' })
    await guest.ask('character:save', { character: { ...mira, name } })
    await sendAway(gm, guest, action)
  }
  await sent('Bo', 'kick')
  await sent('Cy', 'ban')
  await sent('Di', 'timeout')
  const kept = () => [...room.setAside.values()].map(({ name }) => name)
  // A membership counts the players only.
  const helper = { isGM: true, coGM: true }
  while (room.seats.size < 497) sit(room, `Helper ${room.seats.size}`, helper)
  await tables.sitDown('Ed', { roomId: 'barn' })
  expect(kept()).toEqual(['Bo', 'Di'])
  await tables.sitDown('Fay', { roomId: 'barn' })
  expect(kept()).toEqual(['Di'])
})
