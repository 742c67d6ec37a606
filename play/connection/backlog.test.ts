import { once } from 'node:events'
import { createServer } from 'node:http'
import type { Duplex } from 'node:stream'
import { Server } from 'socket.io'
import { connect, type Socket } from 'socket.io-client'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { TableIo } from '../core.ts'
import { keepsUp, watchBacklog } from './backlog.ts'

let io: TableIo
let page: Socket
let id: string

let address: string

beforeEach(async () => {
  const http = createServer()
  io = new Server(http)
  io.engine.on('connection', watchBacklog)
  await once(http.listen(0, '127.0.0.1'), 'listening')
  address = `http://127.0.0.1:${Object(http.address()).port}`
  page = await arrive()
  network = networkOf(page)
  id = page.id ?? ''
})
afterEach(async () => {
  vi.restoreAllMocks()
  network.destroy()
  await io.close()
})

/** As pages do: with plain requests, and then over a WebSocket. */
async function arrive(): Promise<Socket> {
  const arriving = connect(address, { forceNew: true })
  await new Promise<void>((connected) => arriving.once('connect', connected))
  await vi.waitUntil(() => io.sockets.sockets.get(arriving.id ?? '')?.conn.upgraded)
  return arriving
}

/** What a page's computer hears the server through. */
const networkOf = ({ io }: Socket): Duplex => Reflect.get(io.engine.transport, 'ws')._socket
let network: Duplex

/** More than any network keeps on its way. */
async function fallBehind(push: () => void): Promise<void> {
  network.pause()
  for (let sent = 0; sent < 1000; sent++) {
    if (!keepsUp(io, id, 'room', push)) return
    io.to(id).emit('event', { type: 'system', text: 'x'.repeat(50_000), at: 0 })
    await new Promise((later) => setImmediate(later))
  }
  throw new Error('It kept up.')
}

test('a page on a slow line is left out, and sent the newest view once it has caught up', async () => {
  const push = vi.fn()
  await fallBehind(push)
  expect(keepsUp(io, id, 'room', push)).toBe(false)
  expect(push).not.toHaveBeenCalled()
  network.resume()
  await vi.waitFor(() => expect(push).toHaveBeenCalledOnce())
  expect(keepsUp(io, id, 'room', push)).toBe(true)
  expect(page.connected).toBe(true)
})

test('a page that takes nothing in any more is cut off', async () => {
  await fallBehind(() => {})
  const cutOff = vi.fn()
  io.sockets.sockets.get(id)?.on('disconnect', cutOff)
  io.to(id).emit('replaced')
  expect(cutOff).not.toHaveBeenCalled()
  const later = performance.now() + 61_000
  vi.spyOn(performance, 'now').mockReturnValue(later)
  io.to(id).emit('replaced')
  await vi.waitFor(() => expect(cutOff).toHaveBeenCalledOnce())
})

test('many pages that take nothing in don’t fill the memory, and whoever listens stays', async () => {
  const deaf = await Promise.all(Array.from({ length: 25 }, arrive))
  const networks = deaf.map(networkOf)
  for (const each of networks) each.pause()
  const text = 'x'.repeat(12_000_000)
  for (const each of deaf) io.to(each.id ?? '').emit('event', { type: 'system', text, at: 0 })
  await vi.waitFor(() => expect(io.sockets.sockets.size).toBeLessThan(25))
  expect(io.sockets.sockets.has(id)).toBe(true)
  for (const each of deaf) each.disconnect()
  for (const each of networks) each.destroy()
})
