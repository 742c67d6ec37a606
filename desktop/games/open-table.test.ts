import { createServer, type Server } from 'node:http'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { canJoin, openTable } from './open-table.ts'

let host: Server
let status: object
let here: string
beforeEach(async () => {
  status = {}
  host = createServer((_request, response) => response.end(JSON.stringify(status)))
  await new Promise<void>((done) => host.listen(0, '127.0.0.1', done))
  const address = host.address()
  here = `127.0.0.1:${typeof address === 'object' ? address?.port : ''}`
})
afterEach(() => void host.close())

test.each([
  { theirs: '0.4.80' },
  { theirs: '0.5.0', says: /^That game is running Quorvell 0.5.0 .+ Update to join it\.$/ },
  { theirs: '0.3.9', says: /Ask whoever is hosting to update\.$/ },
  { theirs: undefined },
  { theirs: '0.5.0', app: 'something else' },
])('a host on $theirs ($app) is joined from 0.4.2, or says who has to update', async (their) => {
  status = { app: their.app ?? 'quorvell', version: their.theirs }
  const open = vi.fn()
  const answer = await openTable(` http://${here}/game/attic `, '0.4.2', open)
  if (their.says) {
    expect(answer).toMatchObject({ ok: false, versionMismatch: true, theirs: their.theirs })
    expect(answer).toHaveProperty('error', expect.stringMatching(their.says))
  } else expect(answer).toEqual({ ok: true })
  expect(open.mock.calls).toEqual(their.says ? [] : [[`http://${here}/game/attic`]])
})

test('an address in the same network needs no http:// to open, and another one keeps its https', async () => {
  status = { app: 'quorvell', version: '0.4.2' }
  const open = vi.fn()
  await openTable(`https://${here}/game/attic`, '0.4.2', open)
  status = { app: 'something else' }
  await openTable(`https://${here}/`, '0.4.2', open)
  await openTable('https://127.0.0.1', '0.4.2', open)
  expect(open.mock.calls.flat()).toEqual([
    `http://${here}/game/attic`,
    `https://${here}/`,
    'https://127.0.0.1',
  ])
})

test.each(['file:///etc/passwd', 'javascript:alert(1)', '127.0.0.1', ''])(
  'nothing but a web address is opened: "%s"',
  async (address) => {
    const open = vi.fn()
    expect(await openTable(address, '0.4.2', open)).toEqual({
      ok: false,
      error: 'Address must start with http:// or https://',
    })
    expect(open).not.toHaveBeenCalled()
  },
)

test.each([
  ['0.4.80', '0.4.2', null],
  ['0.4.80', null, null],
  [
    '0.4.80',
    '0.5.0',
    'That game is running Quorvell 0.5.0 and you have 0.4.80. Update to join it.',
  ],
  [
    '0.5.0',
    '0.4.9',
    'That game is running Quorvell 0.4.9, older than your 0.5.0. Ask whoever is hosting to update.',
  ],
])('%s at a table of %s', (ours, theirs, error) => {
  expect(canJoin(ours, theirs)).toEqual(error ? { ok: false, ours, theirs, error } : { ok: true })
})
