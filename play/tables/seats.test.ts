import { expect, test } from 'vitest'
import type { Core } from '../core.ts'
import { sit } from '../map/fixtures/table.ts'
import { makePresence } from './presence.ts'
import { emptyRoom, type Seat } from './room.ts'
import { hostOf, nameTaken, removeSeat } from './seats.ts'

const GM = { isGM: true }
const HELPER = { isGM: true, coGM: true }
const HERE = { socketId: 'somewhere' }

test.each<[string, Record<string, Partial<Seat>>, string | null]>([
  ['a helper who is here', { Bo: HERE, Cy: HELPER, Di: { ...HELPER, ...HERE } }, 'Di'],
  ['a helper who is away', { Bo: HERE, Cy: HELPER }, 'Cy'],
  ['a player who is here', { Bo: {}, Cy: HERE }, 'Cy'],
  ['whoever came first', { Bo: {}, Cy: {} }, 'Bo'],
  ['nobody while another GM is left', { Bo: HERE, Cy: GM }, null],
  ['nobody at an empty table', {}, null],
])('a removed host’s chair passes to %s', (_who, others, heir) => {
  const room = emptyRoom('table')
  const host = sit(room, 'Ann', GM)
  for (const [place, [name, more]] of Object.entries(others).entries()) {
    sit(room, name, { joinedAt: place + 1, ...more })
  }
  const said: string[] = []
  const broadcast: Core['broadcast'] = (_room, line) => {
    if (line.type === 'system') said.push(line.text)
    return { ...line, id: '', at: 0 }
  }
  const told = { broadcast, pushPlayers() {} }
  const core = { ...told, presence: makePresence(told), saveTable() {} }
  removeSeat(core, room, host, 'left.')
  removeSeat(core, room, host, 'left.')
  expect(said).toEqual(['Ann left.', ...(heir ? [`${heir} is now the GM.`] : [])])
  expect(hostOf(room)?.name).toBe(heir ?? (others.Cy ? 'Cy' : undefined))
  if (heir) expect(hostOf(room)).toMatchObject({ isGM: true, coGM: false })
})

test('two whose names came to look alike can both come back, and nobody else takes either name', () => {
  const room = emptyRoom('table')
  const [bob, other] = [sit(room, 'Bob'), sit(room, 'B\u043eb')]
  expect(nameTaken(room, bob.name, bob.token)).toBe(false)
  expect(nameTaken(room, other.name, other.token)).toBe(false)
  expect(nameTaken(room, 'Bob', 'a-stranger')).toBe(true)
})
