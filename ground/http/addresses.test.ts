import { IncomingMessage } from 'node:http'
import { Socket } from 'node:net'
import { expect, test } from 'vitest'
import { addressKey, clientAddress } from './addresses.ts'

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

test.each([
  ['2001:db8:1:2::7', '2001:db8:1:2:ffff:eeee:dddd:cccc', 'one home'],
  ['2001:db8::7', '2001:db8:0:0:1::', 'one home'],
  ['2001:db8:1:2::7', '2001:db8:1:3::7', 'two'],
  ['2001:db8::1:2:3:4:5', '2001:db8::2:2:3:4:5', 'two'],
  ['203.0.113.7', '203.0.113.8', 'two'],
  ['::ffff:203.0.113.7', '::ffff:203.0.113.8', 'two'],
  ['64:ff9b::cb00:7107', '64:ff9b::cb00:7108', 'two'],
])('%s and %s are %s to every limit', (one, other, homes) => {
  expect(addressKey(one) === addressKey(other)).toBe(homes === 'one home')
})
