import { IncomingMessage } from 'node:http'
import { Socket } from 'node:net'
import { expect, test } from 'vitest'
import { clientAddress } from './addresses.ts'

const HOME = '192.168.1.20'

test.each([
  ['127.0.0.1', ' 203.0.113.7 ', '203.0.113.7'],
  ['::ffff:127.0.0.1', '2001:db8::7', '2001:db8::7'],
  ['::1', '203.0.113.7, 10.0.0.1', '::1'],
  ['127.0.0.1', 'a'.repeat(64), '127.0.0.1'],
  [HOME, '203.0.113.7', HOME],
  [undefined, '203.0.113.7', 'unknown'],
])('from %s, with the tunnel’s header "%s", the visitor is %s', (peer, told, visitor) => {
  const socket = new Socket()
  Object.defineProperty(socket, 'remoteAddress', { value: peer })
  const request = new IncomingMessage(socket)
  request.headers = { 'cf-connecting-ip': told, 'x-forwarded-for': '198.51.100.1' }
  expect(clientAddress(request)).toBe(visitor)
})
