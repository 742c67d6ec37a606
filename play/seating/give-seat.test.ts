import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTables, type Tables } from '../../tests/open-tables.ts'
import { newToken, type Player } from '../../tests/player.ts'
import { hero } from '../../tools/srd/test-hero.ts'
import { exportTable, importTable } from '../store/backup.ts'
import type { Room } from '../tables/room.ts'

let tables: Tables
beforeAll(async () => {
  tables = await openTables()
  tables.signIn({ tier: 'ultimate' })
})
afterAll(() => tables.close())

const mira = { ...hero({ class: 'wizard', level: 3 }).character, name: 'Mira' }
const idOf = ({ reply }: Player) => reply.you.id
const give = (gm: Player, seatId: string, to: Player) =>
  gm.ask('gm:seat:give', { seatId, to: idOf(to) })

/** A table of Ann, who hosts, Cy, who helps her, and Bo, who plays Mira; everybody has gone home. */
async function played(
  roomId: string,
): Promise<{ room: Room; ann: Player; bo: Player; cy: Player }> {
  const ann = await tables.sitDown('Ann', { roomId, systemId: 'srd-5-2' })
  const bo = await tables.sitDown('Bo', { roomId })
  const cy = await tables.sitDown('Cy', { roomId })
  await bo.ask('character:save', { character: mira })
  await ann.ask('gm:cogm', { seatId: idOf(cy), on: true })
  for (const each of [ann, bo, cy]) each.close()
  const room = tables.rooms.get(roomId)
  if (!room) throw new Error('the table was not opened')
  return { room, ann, bo, cy }
}

function bringBack(room: Room, id: string, host: string): void {
  const imported = importTable(JSON.parse(JSON.stringify(exportTable(room))), { id, host })
  if (!imported.ok) throw new Error(imported.error)
  tables.rooms.set(id, imported.room)
}

test('whoever brings a game back hosts it, on the seat that was theirs or else on the host’s', async () => {
  const { room, ann, bo, cy } = await played('keep')
  const cases = [
    [ann, ann.token],
    [ann, newToken()],
    [bo, bo.token],
    [cy, cy.token],
  ] as const
  for (const [at, [owner, token]] of cases.entries()) {
    const roomId = `keep again ${at}`
    bringBack(room, roomId, token)
    const { reply, socket } = await tables.sitDown(owner.reply.you.name, { roomId, token })
    expect(reply.you).toMatchObject({ id: idOf(owner), isGM: true, coGM: false })
    expect(tables.core.hostOf(tables.rooms.get(roomId) ?? room)?.id).toBe(idOf(owner))
    expect(reply.players.filter(({ isGM, coGM }) => isGM && !coGM)).toHaveLength(1)
    socket.close()
  }
})

test('a GM gives a newcomer the seat of somebody who is away, character and all', async () => {
  const { room, bo } = await played('hall')
  const token = newToken()
  bringBack(room, 'moved', token)
  const gm = await tables.sitDown('Ann', { roomId: 'moved', token })
  const wanted = { roomId: 'moved', token: newToken() }
  expect(await tables.refusal({ ...wanted, name: 'Bo' })).toMatchObject({ code: 'name-taken' })
  const newcomer = await tables.sitDown('Bo, on a new phone', wanted)
  expect(await give(newcomer, idOf(bo), newcomer)).toEqual({ error: 'Only the GM can do that.' })
  expect(await give(gm, idOf(newcomer), newcomer)).toMatchObject({ error: /sits there now/ })

  expect(await give(gm, idOf(bo), newcomer)).toEqual({ ok: true })
  await newcomer.until(() => newcomer.last('seat:given') !== undefined)
  expect(newcomer.last('seat:given')).toEqual({ name: 'Bo', color: bo.reply.you.color })
  // What their page had still on its way was meant for another character.
  const late = await newcomer.ask('character:save', { character: { ...mira, name: 'Nobody' } })
  expect(late).toHaveProperty('error')
  const again = await newcomer.ask('join', { ...wanted, name: 'Bo' })
  expect(again).toMatchObject({ you: { id: idOf(bo), character: 'Mira', isGM: false } })
  expect(
    gm
      .last('players')
      ?.map(({ name }) => name)
      .sort(),
  ).toEqual(['Ann', 'Bo', 'Cy'])
})

test('nobody gets the name of somebody else along with a seat', async () => {
  const { room, ann, bo } = await played('inn')
  const gm = await tables.sitDown('Ann', { roomId: 'inn', token: ann.token })
  await gm.ask('gm:moderate', { action: 'kick', seatId: idOf(bo) })
  await tables.sitDown('Bo', { roomId: 'inn' })
  const dee = await tables.sitDown('Dee', { roomId: 'inn' })
  await give(gm, idOf(bo), dee)
  expect(room.seats.get(dee.token)).toMatchObject({ id: idOf(bo), name: 'Dee' })
})

test('what was made on the seat that somebody leaves waits for a GM to give it back', async () => {
  const { room, ann, bo } = await played('barn')
  const gm = await tables.sitDown('Ann', { roomId: 'barn', token: ann.token })
  const dee = await tables.sitDown('Dee', { roomId: 'barn' })
  await dee.ask('character:save', { character: { ...mira, name: 'Odo' } })
  await give(gm, idOf(bo), dee)
  await dee.ask('join', { roomId: 'barn', name: 'Bo', token: dee.token })
  const { setAside } = await gm.ask('gm:moderation:list')
  expect(setAside).toEqual([{ id: idOf(dee), name: 'Dee', character: 'Odo' }])
  await gm.ask('gm:seat:give', { seatId: idOf(dee), to: idOf(bo) })
  expect(room.seats.get(dee.token)).toMatchObject({ id: idOf(dee), name: 'Dee' })
  expect([...room.setAside.values()]).toMatchObject([{ id: idOf(bo), name: 'Bo' }])
})

test('what waited for the rules comes back with a seat that was set aside', async () => {
  const { room, ann, bo } = await played('mill')
  const gm = await tables.sitDown('Ann', { roomId: 'mill', token: ann.token })
  await gm.ask('gm:moderate', { action: 'kick', seatId: idOf(bo) })
  for (const seat of room.setAside.values()) {
    const made = structuredClone(seat.characters['srd-5-2'])
    made?.lists.weapons?.push({ name: 'Oar' })
    if (made) seat.asMade['srd-5-2'] = made
  }
  const dee = await tables.sitDown('Dee', { roomId: 'mill' })
  await give(gm, idOf(bo), dee)
  const weapons = () => room.seats.get(dee.token)?.characters['srd-5-2']?.lists.weapons
  await expect.poll(weapons).toContainEqual(expect.objectContaining({ name: 'Oar' }))
})
