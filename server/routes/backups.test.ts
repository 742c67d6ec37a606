import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import express from 'express'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { folderFor } from '../../ground/files/file-names.ts'
import { data } from '../../play/map/fixtures/data-folder.ts'
import { sit } from '../../play/map/fixtures/table.ts'
import { addScene, ensure } from '../../play/map/scenes.ts'
import { exportTable } from '../../play/store/backup.ts'
import { emptyRoom } from '../../play/tables/room.ts'
import { openTables, type Tables } from '../../tests/open-tables.ts'
import { mountBackups } from './backups.ts'

let tables: Tables
let url: string
const app = express()
const server = app.listen(0, '127.0.0.1')

beforeAll(async () => {
  tables = await openTables()
  mountBackups(app, tables.core, '1.0.0')
  const address = server.address()
  url = `http://127.0.0.1:${typeof address === 'object' ? address?.port : ''}/api/tables`
})
afterAll(async () => {
  server.close()
  await tables.close()
})

const room = { ...emptyRoom('keep'), systemId: 'kessary' }
const ann = sit(room, 'Ann', { isGM: true })
const backup = JSON.stringify(exportTable(room))

async function restore(headers: Record<string, string> = {}, body = backup): Promise<string> {
  const response = await fetch(`${url}/restore`, { method: 'POST', body, headers })
  return `${response.status} ${await response.text()}`
}

test('a game that is brought back counts among those that its host may keep', async () => {
  tables.signIn(null)
  expect(await restore()).toMatch(/^400 .+Sign in to host a new table\./)
  tables.signIn({ emailVerified: false })
  expect(await restore()).toMatch(/^400 .+Confirm your email address/)
  tables.signIn({ tier: 'free' })
  for (let game = 1; game <= 3; game++) expect(await restore()).toMatch(/^200 .+The game is back\./)
  expect(await restore()).toMatch(/^400 .+Free Member can keep 3 saved games, and you have 3\./)
  expect(tables.core.tablesOf('account-of-host').size).toBe(3)
})

test('rules that are for sale are hosted only by whoever has them, also from a file', async () => {
  tables.signIn({ tier: 'ultimate' })
  vi.spyOn(tables.core, 'startablePacks').mockReturnValueOnce([])
  expect(await restore()).toMatch(/^400 .+You don’t have that game system yet\./)
  expect(await restore()).toMatch(/^200 /)
})

test('pictures come along where the game still lies here, and others are named as missing', async () => {
  tables.signIn({ tier: 'ultimate' })
  const picture = { type: 'image/png', bytes: 1, label: '', uploadedAt: 0 }
  const [here, gone] = ['map-here-1.png', 'map-gone-1.png']
  const pictured = { ...room, id: 'crypt', map: { ...picture, file: here } }
  ensure(pictured)
  addScene(pictured, { map: { ...picture, file: gone } })
  const folder = folderFor(join(data, 'tables'), 'crypt')
  mkdirSync(folder, { recursive: true })
  writeFileSync(join(folder, here), 'a picture')
  const answer = await restore({}, JSON.stringify(exportTable(pictured)))
  const { id, missingImages } = JSON.parse(answer.replace('200 ', ''))
  expect(missingImages).toEqual([gone])
  const brought = join(folderFor(join(data, 'tables'), id), here)
  expect(readFileSync(brought, 'utf8')).toBe('a picture')
})

test('no page of another site brings a table here', async () => {
  expect(await restore({ origin: 'http://elsewhere.example' })).toMatch(/^403 /)
})

test('whoever asks for a copy again gets one, also where the last is stuck halfway', async () => {
  // More than a line takes in by itself.
  tables.rooms.set('keep', { ...room, labels: { hero: 'x'.repeat(40_000_000) } })
  const copy = () => fetch(`${url}/keep/backup`, { headers: { 'x-seat-token': ann.token } })
  const stuck = await copy()
  const { status, headers } = await copy()
  expect([status, headers.get('content-disposition')]).toEqual([200, expect.stringMatching(/keep/)])
  await expect(stuck.text()).rejects.toThrow()
})
