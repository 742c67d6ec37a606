import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTables, type Tables } from '../../tests/open-tables.ts'
import type { Player } from '../../tests/player.ts'
import { exportTable, importTable } from '../store/backup.ts'
import { seatOf } from './seat-keys.ts'

let tables: Tables
let host: Player
let player: Player

beforeAll(async () => {
  tables = await openTables()
  tables.signIn({ tier: 'ultimate' })
  host = await tables.sitDown('Ann', { roomId: 'keep' })
  player = await tables.sitDown('Bo', { roomId: 'keep' })
})
afterAll(() => tables.close())

const room = (id: string) => {
  const found = tables.core.findRoom(id)
  if (!found) throw new Error(`There is no table ${id}.`)
  return found
}

/** Brings a table back on this server, by way of its file. */
function restore(from: string, id: string): string {
  const file = JSON.stringify(exportTable(room(from)))
  const imported = importTable(JSON.parse(file), { id })
  if (!imported.ok) throw new Error(imported.error)
  tables.rooms.set(id, imported.room)
  return file
}

test('a backup’s seats open to their players, and to nobody who read the file', async () => {
  const file = restore('keep', 'again')
  expect(file).not.toContain(player.token)
  const [, key = ''] = [...room('again').seats.keys()]
  expect(file).toContain(key)
  expect(seatOf(room('again'), key)).toBeNull()
  expect(await tables.refusal({ roomId: 'again', name: 'Bo', token: key })).toMatchObject({
    code: 'name-taken',
  })

  // A restart and a backup of what was restored change nothing.
  tables.core.saveTable(room('again'))
  tables.core.flushAll()
  tables.rooms.delete('again')
  restore('again', 'once more')
  for (const roomId of ['again', 'once more']) {
    const back = await tables.sitDown('Bo', { roomId, token: player.token })
    expect(back.reply.you.id).toBe(player.reply.you.id)
    expect(seatOf(room(roomId), player.token)?.name).toBe('Bo')
    expect(room(roomId).seats.size).toBe(2)
    back.close()
  }
})

test('whoever is banned before they came back to a restored table stays out until it is lifted', async () => {
  restore('keep', 'third')
  const gm = await tables.sitDown('Ann', { roomId: 'third', token: host.token })
  const wanted = { roomId: 'third', name: 'Bo', token: player.token }
  const ban = () => gm.ask('gm:moderate', { action: 'ban', seatId: player.reply.you.id })
  const answer = await ban()
  expect(answer).toMatchObject({ ok: true, banned: [{ name: 'Bo' }] })
  expect(JSON.stringify(answer)).not.toContain(player.token)
  expect(await tables.refusal(wanted)).toMatchObject({ code: 'removed' })
  const lift = { action: 'unban', token: player.token }
  expect(await gm.ask('gm:moderate', lift)).toMatchObject({ ok: true, banned: [] })
  expect(await tables.refusal(wanted)).toBeNull()
})

test('a list of bans and mutes hands out keys, by which they are lifted', async () => {
  const mute = { action: 'mute', seatId: player.reply.you.id }
  const { muted } = (await host.ask('gm:moderate', mute)) as { muted: { token: string }[] }
  const token = muted[0]?.token
  expect(token).toMatch(/^key:/)
  expect(await host.ask('gm:moderate', { action: 'unmute', token })).toMatchObject({ muted: [] })
})
