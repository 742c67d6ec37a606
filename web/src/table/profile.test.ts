import { afterEach, expect, test, vi } from 'vitest'
import { seatColours } from '../ui/seat-colour.ts'
import { readProfile } from './profile.ts'

const readFrom = (stored: string) => {
  vi.stubGlobal('localStorage', { getItem: () => stored })
  return readProfile()
}
afterEach(() => vi.unstubAllGlobals())

test('a profile comes back as it was stored', () => {
  const stored = {
    name: 'Corin',
    room: 'salt',
    color: '#D9534F',
    autoJoin: true,
    systemId: 'kessary',
  }
  expect(readFrom(JSON.stringify(stored))).toEqual({ ...stored, relayCode: null })
})

test('a tab keeps its own table while another one sits elsewhere', () => {
  const ofTab = (room: string) => ({ getItem: () => JSON.stringify({ room }) })
  vi.stubGlobal('sessionStorage', ofTab('salt'))
  expect(readFrom('{"room":"pepper","ofTab":true}').room).toBe('salt')
  expect(readFrom('{"room":"pepper"}').room).toBe('pepper')
})

test.each(['not JSON', '[]', '{"name":7,"room":"","color":"D9534F","autoJoin":1,"systemId":null}'])(
  'a profile stored as %s is a newcomer’s',
  (stored) => {
    const { color, ...rest } = readFrom(stored)
    expect(seatColours).toContain(color)
    expect(rest).toEqual({
      name: '',
      room: 'table-1',
      autoJoin: false,
      systemId: '',
      relayCode: null,
    })
  },
)
