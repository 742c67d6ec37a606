// The operator's desk of a running service, while people play there.
import { readFileSync } from 'node:fs'
import { get } from 'node:http'
import { join } from 'node:path'
import { io, type Socket } from 'socket.io-client'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { list, record, text } from '../ground/input/read.ts'
import { removeData } from './game-server.ts'
import { newToken, sitDown } from './player.ts'
import { type Service, startService } from './relayed.ts'

let service: Service
let ada: Socket

beforeAll(async () => {
  service = await startService(undefined, {
    env: { QUORVELL_CHILD: '1', QUORVELL_ADMIN_HOST: 'admin.example' },
    member: { admin: true },
  })
  ada = io(service.url, {
    transports: ['websocket'],
    forceNew: true,
    reconnection: false,
    extraHeaders: { Cookie: service.cookie },
  })
})
afterAll(async () => {
  ada?.close()
  await service?.kill()
  removeData(service)
})

async function desk(address: string, payload?: object): Promise<Record<string, unknown>> {
  const response = await fetch(`${service.url}/admin/api/${address}`, {
    method: payload ? 'POST' : 'GET',
    headers: { 'Content-Type': 'application/json', Cookie: service.cookie },
    ...(payload && { body: JSON.stringify(payload) }),
  })
  return record(await response.json())
}
async function typed(line: string): Promise<string[]> {
  const { lines } = await desk('console', { line })
  return list(lines).map((each) => text(record(each).text))
}

test('the desk’s own name leads to it', async () => {
  const status = await new Promise((done, failed) => {
    get(service.url, { headers: { host: 'ADMIN.example:443' } }, ({ statusCode, headers }) =>
      done(`${statusCode} ${headers.location}`),
    ).on('error', failed)
  })
  expect(status).toBe('302 /admin')
})

test('staff stop a game, its GM hosts it again, and a planned restart waits for the people in it', async () => {
  const token = newToken()
  const host = () => ada.timeout(15_000).emitWithAck('join', { name: 'Ada', roomId: 'keep', token })
  expect(await host()).toMatchObject({ roomId: 'keep' })
  const bo = await sitDown(service.url, 'Bo', { roomId: 'keep' })
  expect(await desk('summary?only=tables')).toMatchObject({
    tables: [
      { id: 'keep', host: 'Ada', online: 2, seats: [{ tier: 'ultimate' }, { name: 'Bo' }] },
      { host: null },
    ],
  })
  expect(await desk('table/stop', { id: 'keep', reason: 'Spam' })).toEqual({
    ok: true,
    disconnected: 2,
  })
  await bo.until(() => bo.last('kicked') !== undefined)
  expect(bo.last('kicked')).toMatchObject({ reason: expect.stringContaining('staff: Spam.') })

  // Nobody could open this one again.
  await desk('table/stop', { id: 'realm-of-tutorial' })
  const listed = await fetch(`${service.url}/api/games`).then((response) => response.json())
  expect(listed).toMatchObject({ games: [{ id: 'realm-of-tutorial' }] })

  ada.connect()
  expect(await host()).toMatchObject({ players: [{ name: 'Ada' }, { name: 'Bo' }] })
  expect((await typed('restart 5'))[0]).toBe('1 person is playing, and have been told.')
  expect(await typed('restart')).toContain('Already scheduled, in about 5 minutes.')
  expect(await typed('restart cancel')).toEqual(['Called off, and the table has been told.'])

  ada.emit('leave')
  await expect
    .poll(() => typed('status'))
    .toContain('  tables     2 hosted, 0 people sitting at them')
  expect(await typed('restart now')).toEqual(['Nobody is playing. Restarting now.'])
  expect(await service.ended).toBe(75)
  const log = readFileSync(join(service.data, 'accounts', 'admin-log.json'), 'utf8')
  expect(log).toContain('nobody playing, at once')
})
