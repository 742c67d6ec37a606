import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { playedRoom } from '../../play/store/fixtures/played-room.ts'
import { serialise } from '../../play/store/serialise.ts'
import { makeStore } from '../../play/store/store.ts'
import { fileFor } from './file-names.ts'
import { listTables } from './saved-tables.ts'

let dir: string
beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), 'list-'))
})
afterEach(() => rmSync(dir, { recursive: true }))

const KEEP = {
  id: 'Dragon Keep',
  name: 'The Keep',
  listed: false,
  systemId: 'ember-coast',
  locked: true,
  gm: 'Ann',
  ownerAccountId: 'account-1',
  players: 3,
  savedAt: expect.any(Number),
}

it('tells the host and the seats of each table, however its file is laid out', () => {
  const room = playedRoom()
  const store = makeStore(dir)
  store.saveTable(room)
  store.flushAll()
  expect(listTables(dir)).toEqual([KEEP])
  writeFileSync(fileFor(dir, room.id), JSON.stringify(serialise(room)))
  expect(listTables(dir)).toEqual([KEEP])
})

it('follows every save and every deletion', () => {
  const room = playedRoom()
  const store = makeStore(dir)
  for (const name of ['One', 'Two']) {
    room.name = name
    store.saveTable(room)
    store.flushAll()
    expect(listTables(dir)).toMatchObject([{ name }])
  }
  store.deleteTable(room.id)
  expect(listTables(dir)).toEqual([])
})

it('a broken file, an unfinished one and a missing folder cost nothing but themselves', () => {
  writeFileSync(join(dir, 'a.json'), '{"id": "half')
  writeFileSync(join(dir, 'b.json'), '{"name": "no id"}')
  writeFileSync(join(dir, 'c.json.123.tmp'), '{"id": "unfinished"}')
  writeFileSync(join(dir, 'd.json'), '{"id": "old", "createdAt": 5}')
  expect(listTables(dir)).toMatchObject([{ id: 'old', name: 'old', gm: null, savedAt: 5 }])
  expect(listTables(join(dir, 'nowhere'))).toEqual([])
})
