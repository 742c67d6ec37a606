import { once } from 'node:events'
import { createServer } from 'node:http'
import { setTimeout as pause } from 'node:timers/promises'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import type { TableIo } from '../../play/core.ts'
import { openTableDoor } from './table-door.ts'

let io: TableIo
let address: string
let heard: unknown[]

beforeEach(async () => {
  heard = []
  const http = createServer()
  io = openTableDoor(http)
  io.on('connection', (socket) => socket.onAny((_, who) => heard.push(who)))
  http.listen(0, '127.0.0.1')
  await once(http, 'listening')
  address = `127.0.0.1:${Object(http.address()).port}/socket.io/?EIO=4&transport=`
})
afterEach(() => io.close())

async function page(from = '203.0.113.1'): Promise<WebSocket> {
  const headers = { 'CF-Connecting-IP': from }
  const socket = new WebSocket(`ws://${address}websocket`, { headers })
  await once(socket, 'message')
  socket.send('40')
  await once(socket, 'message')
  return socket
}

test('a page that says more in one request than any page does is cut off', async () => {
  const url = `http://${address}polling`
  const { sid } = JSON.parse((await (await fetch(url)).text()).slice(1))
  const say = (body: string) => fetch(`${url}&sid=${sid}`, { method: 'POST', body })
  await say('40')
  await say(Array(100).fill('42["chat","calm"]').join('\x1e'))
  await expect.poll(() => heard.length).toBe(100)
  await say(Array(5000).fill('42["chat","loud"]').join('\x1e'))
  await pause(100)
  expect(heard.length).toBeLessThan(500)
  expect((await say('42["chat","again"]')).status).toBe(400)
})

test('no other site’s page can load a connection as a script', async () => {
  for (const script of ['&j=0', '&%6a=', '&j']) {
    expect((await fetch(`http://${address}polling${script}`)).status).toBe(403)
  }
})

test('whoever opens connections and leaves them lying is stopped, and pages come back all the same', async () => {
  const open = async (from?: string) => {
    const headers = from ? { 'CF-Connecting-IP': from } : {}
    return (await fetch(`http://${address}websocket&transport=polling`, { headers })).ok
  }
  // A website that is open on this computer comes without an address.
  for (const from of ['203.0.113.1', undefined]) {
    const opened = await Promise.all(Array.from({ length: 1000 }, () => open(from)))
    expect(opened.filter(Boolean).length).toBeLessThan(700)
  }
  expect(await open('203.0.113.2')).toBe(true)
  await page('203.0.113.1')
})

test('raw bytes, which no page sends, reach nobody', async () => {
  const [odd, calm] = [await page(), await page()]
  odd.send('451-["chat",{"_placeholder":true,"num":0}]')
  odd.send(Buffer.alloc(900_000))
  await once(odd, 'close')
  calm.send('42["chat","calm"]')
  await expect.poll(() => heard).toEqual(['calm'])
})

test('whoever greets the server with a megabyte doesn’t stay, or a few hundred would fill its memory', async () => {
  const socket = new WebSocket(`ws://${address}websocket`)
  await once(socket, 'message')
  socket.send(`40{"code":"${'A'.repeat(900_000)}"}`)
  await once(socket, 'close')
})

test('a message in countless pieces is given up, or a thousand would fill the server’s memory', async () => {
  const socket = await page()
  for (let piece = 0; piece < 1000; piece++) socket.send('4', { fin: false })
  // Anybody who is silent is let go after a while, with another code.
  expect(await once(socket, 'close')).toContain(1008)
})

test('a page that says twenty thousand things at once keeps nobody waiting, and is heard to its end', async () => {
  const [loud, calm] = [await page(), await page('203.0.113.2')]
  for (let said = 0; said < 20_000; said++) loud.send(`42["chat",${said}]`)
  loud.close()
  // A poll would sleep while thousands pass.
  while (heard.length === 0) await new Promise((next) => setImmediate(next))
  calm.send('42["chat","calm"]')
  await expect.poll(() => heard.length).toBe(20_001)
  expect(heard.indexOf('calm')).toBeLessThan(10_000)
  expect(heard.filter((said) => said !== 'calm')).toEqual([...Array(20_000).keys()])
})

test('a page that leaves its table takes its line along', async () => {
  const leaving = await page()
  leaving.send('41')
  await once(leaving, 'close')
})
