import { expect, test } from 'vitest'
import { play } from '../encounter/fixtures/play.ts'
import { cast } from './cast.ts'

function caster(fields: Record<string, unknown>) {
  const at = play()
  const ann = at.sit('Ann')
  at.build(
    ann,
    { fields },
    { spells: [{ ref: 'fireball' }, { ref: 'fireBolt' }, { ref: 'cureWounds' }] },
  )
  const spell = (row: unknown, more = {}) =>
    cast(at.core, { room: at.room, by: ann, owner: ann }, { list: 'spells', row, ...more })
  const left = (key: string) => ann.characters[at.pack.id]?.resources[key]?.value
  return { ...at, spell, left }
}

test('a spell takes a slot of its own level, or of the higher one that was asked for', () => {
  const { spell, left, log } = caster({ class: 'wizard', level: 9 })
  expect(spell(0)).toEqual({ ok: true, level: 3 })
  expect(spell(0, { level: '5' })).toEqual({ ok: true, level: 5 })
  expect([left('slots3'), left('slots5')]).toEqual([2, 0])
  expect(log()).toEqual([
    'Ann the Bold casts Fireball (level 3 slots: 2 left).',
    'Ann the Bold casts Fireball at level 5 (level 5 slots: 0 left).',
  ])
  expect(spell(0, { level: 5 })).toEqual({ error: 'No level 5 slots left.' })
  const range = { error: 'Fireball can be cast with a slot of level 3 to 9.' }
  expect(spell(0, { level: 10 })).toEqual(range)
  expect(spell(0, { level: 2 })).toEqual(range)
  expect(spell(1)).toEqual({ error: 'Cantrips don’t use spell slots — just roll.' })
  expect(spell('0')).toEqual({ error: 'That spell isn’t on your sheet any more.' })
  expect(spell(0, { list: 'weapons' })).toEqual({ error: 'That list has no spells to cast.' })
})

test('pact magic is cast at its own level, from its own slots', () => {
  const { spell, left } = caster({ class: 'warlock', level: 3 })
  const before = left('pactSlots') ?? 0
  expect(spell(2, { pact: true, level: 9 })).toEqual({ ok: true, level: 2 })
  expect(left('pactSlots')).toBe(before - 1)
  expect(spell(0, { pact: true })).toEqual({
    error: 'Your pact slots are level 2; Fireball needs level 3.',
  })
})
