import { expect, test } from 'vitest'
import { autoJoinProfile } from './auto-join.ts'

const last = { name: 'Corin', room: 'salt', color: '#d4a932', autoJoin: true, relayCode: null }
const relayed = { ...last, relayCode: 'K7PQ2M' }
const left = { ...last, autoJoin: false }

test.each([
  ['/', last, 'salt'],
  ['/game/Salt/', last, 'salt'],
  ['/g/k7pq2m', relayed, 'salt'],
  ['/?game=duel', left, 'duel'],

  ['/', left, null],
  ['/', { ...last, name: '' }, null],
  ['/game/duel', last, null],
  ['/?host', last, null],
  ['/?edit-system', last, null],
  ['/?verify=token', last, null],
  ['/?from=%2Fshop', last, null],
  ['/sign-in', last, null],
  ['/', relayed, null],
  ['/g/K7PQ2M', last, null],
  ['/g/ABCDEF', relayed, null],
])(
  '%s, after a seat was taken, leads back to it only when it asks for nothing else',
  (url, profile, room) => {
    const address = new URL(url, 'http://localhost')
    expect(autoJoinProfile(profile, address)?.room ?? null).toBe(room)
  },
)
