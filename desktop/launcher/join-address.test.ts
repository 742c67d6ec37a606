import { expect, test } from 'vitest'
import { joinAddress } from './join-address.ts'

test.each([
  ['K7Q2MX', 'game K7Q2MX'],
  ['k7q-2mx', 'game K7Q2MX'],
  ['K7Q 2MX', 'game K7Q2MX'],
  ['https://elsewhere.example/g/k7q2mxz?x', 'game K7Q2MX'],
  ['192.168.1.20:31337', 'https://192.168.1.20:31337'],
  ['http://192.168.1.20:31337/game/attic', 'http://192.168.1.20:31337/game/attic'],
  ['HTTPS://Salt.example/?game=1', 'HTTPS://Salt.example/?game=1'],
  // With a 0 it is no code, and may be the name of a computer.
  ['K7Q2M0', 'https://K7Q2M0'],
  ['two words', null],
  ['javascript:alert(1)', null],
  ['', null],
])('what somebody typed, "%s", leads to %s', (typed, address) => {
  expect(joinAddress(typed, (code) => `game ${code}`)).toBe(address)
})
