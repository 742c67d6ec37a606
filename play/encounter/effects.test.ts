import { expect, test } from 'vitest'
import { explain } from '../combat/advantage.ts'
import { place } from '../map/fixtures/table.ts'
import { setTokenSize } from '../map/tokens.ts'
import { play } from './fixtures/play.ts'

function fight() {
  const table = play()
  const gm = table.sit('Gia', { isGM: true })
  const [ann, bob] = [table.sit('Ann'), table.sit('Bob')]
  table.build(ann)
  table.core.encounters.addParty(table.room)
  table.core.encounters.addCreature(table.room, 'skeleton', 1, false)
  const { addEffect } = table.core.encounters
  const skeleton = table.who('Skeleton')
  const put = (seat: typeof gm, effect: Record<string, unknown>, on = skeleton) =>
    addEffect(table.room, seat, { targetId: on.id, ...effect })
  return { ...table, gm, ann, bob, skeleton, put }
}

test('the table reads who is what, why and for how long', () => {
  const { ann, put, log, skeleton } = fight()
  put(ann, { kind: 'condition', ref: 'prone', note: ' tripped ', rounds: 1 })
  put(ann, { kind: 'condition', ref: 'nonsense', name: '  Very angry  ', rounds: '2.9' })
  put(ann, { name: 'Marked', rounds: -1 })
  expect(log()).toEqual([
    'Skeleton is Prone (tripped) for 1 round.',
    'Skeleton is Very angry for 2 rounds.',
    'Skeleton is Marked.',
  ])
  expect(skeleton.effects?.map(({ ref }) => ref)).toEqual(['prone', undefined, undefined])
  expect(put(ann, { name: '   ' })).toEqual({ error: 'Name the effect.' })
  expect(put(ann, { name: 'Lost' }, { ...skeleton, id: 'gone' })).toEqual({
    error: 'That creature isn’t in the fight.',
  })
})

test('the same condition is there once, and the oldest of too many gives way', () => {
  const { gm, put, skeleton } = fight()
  put(gm, { kind: 'condition', ref: 'poisoned', rounds: 9 })
  for (let i = 1; i <= 19; i++) put(gm, { name: `Note ${i}` })
  put(gm, { kind: 'condition', ref: 'poisoned' })
  expect(skeleton.effects).toHaveLength(20)
  expect(skeleton.effects?.at(-1)).not.toHaveProperty('rounds')
  put(gm, { name: 'Note 20' })
  expect(skeleton.effects?.map(({ name }) => name)).toEqual([
    ...Array.from({ length: 18 }, (_, i) => `Note ${i + 2}`),
    'Poisoned',
    'Note 20',
  ])
})

test('what the GM puts on a monster stays with the GMs, unless anybody could see it', () => {
  const { core, room, gm, ann, put, log, skeleton } = fight()
  put(gm, { name: 'Invisible' })
  put(gm, { kind: 'condition', ref: 'charmed' })
  put(gm, { kind: 'condition', ref: 'prone' })
  put(ann, { kind: 'condition', ref: 'poisoned' })
  expect(log()).toEqual(['Skeleton is Prone.', 'Skeleton is Poisoned.'])
  const seen = (forGM: boolean) =>
    core.encounters
      .view(room, forGM)
      .combatants.find(({ id }) => id === skeleton.id)
      ?.effects.map(({ name, source }) => `${name} by ${source}`)
  expect(seen(false)).toEqual(['Prone by Gia', 'Poisoned by Ann'])
  expect(seen(true)).toHaveLength(4)
})

test('a hidden condition changes a roll without being named in the log', () => {
  const { core, room, gm, ann, put, skeleton } = fight()
  put(gm, { kind: 'condition', ref: 'invisible' })
  const roll = { kinds: ['attack'], ranged: false }
  const asked = { roll, targetId: skeleton.id, facts: {} }
  const advantage = core.encounters.advantageFor(room, ann, asked)
  expect(advantage.mode).toBe('disadvantage')
  expect(explain(advantage)).toBeNull()
})

test('an effect is taken off by the GM, by whoever put it there, and by whose character it is on', () => {
  const { core, room, gm, ann, bob, put, who } = fight()
  const hero = who('Ann the Bold')
  const takeOff = (seat: typeof gm) => {
    put(bob, { name: 'Cursed' }, hero)
    const effectId = hero.effects?.at(-1)?.id ?? ''
    return core.encounters.removeEffect(room, seat, { targetId: hero.id, effectId })
  }
  for (const seat of [gm, ann, bob]) expect(takeOff(seat)).toEqual({ ok: true })
  expect(hero.effects).toEqual([])
  put(gm, { name: 'Cursed' }, hero)
  const which = { targetId: hero.id, effectId: hero.effects?.[0]?.id ?? '' }
  expect(core.encounters.removeEffect(room, bob, which)).toEqual({
    error: 'Only the GM, or whoever put it there, can remove that.',
  })
  expect(core.encounters.removeEffect(room, gm, { ...which, effectId: 'gone' })).toEqual({
    error: 'That effect is already gone.',
  })
})

test('a size that a player took from an effect ends with it, and one that the GM chose stays', () => {
  const { core, room, gm, ann, sent } = fight()
  const { addEffectToSelf, removeEffect, nextTurn, clear, sizesFor } = core.encounters
  const token = place(room, 'Ann', { seatId: ann.id })
  const grow = (size: number, by = ann) => {
    const allowed = by === gm ? null : sizesFor(room, ann.id)
    expect(setTokenSize(room, token.id, size, allowed)).toMatchObject({ ok: true })
  }
  const hero = room.encounter?.combatants[0]
  const takeOff = (ref: string) => {
    const effectId = hero?.effects?.find((effect) => effect.ref === ref)?.id ?? ''
    removeEffect(room, gm, { targetId: hero?.id ?? '', effectId })
  }

  addEffectToSelf(room, ann, { ref: 'enlarged' })
  addEffectToSelf(room, ann, { ref: 'largeForm', rounds: 1 })
  grow(2)
  takeOff('enlarged')
  expect(token.size).toBe(2)
  for (const _ of room.encounter?.combatants ?? []) nextTurn(room)
  nextTurn(room)
  expect(token.size).toBe(1)
  const shown = sent.findLast(({ event }) => event === 'room')
  expect(shown?.payload).toMatchObject({ tokens: [{ size: 1 }] })

  addEffectToSelf(room, ann, { ref: 'enlarged' })
  grow(2)
  grow(3, gm)
  takeOff('enlarged')
  expect(token.size).toBe(3)

  addEffectToSelf(room, ann, { ref: 'enlarged' })
  grow(2)
  clear(room)
  expect(token.size).toBe(1)
})

test('whoever becomes invisible or large is redrawn at once, and may take the new size', () => {
  const { core, room, gm, ann, bob, sent } = fight()
  const redrawn = () => sent.splice(0).some(({ event }) => event === 'room')
  const { addEffectToSelf, removeEffect, sizesFor } = core.encounters
  redrawn()
  addEffectToSelf(room, ann, { ref: 'blessed' })
  expect(redrawn()).toBe(false)
  addEffectToSelf(room, ann, { ref: 'enlarged' })
  expect(redrawn()).toBe(true)
  expect(sizesFor(room, ann.id)).toEqual([1, 2])
  addEffectToSelf(room, ann, { kind: 'condition', ref: 'invisible' })
  expect(redrawn()).toBe(true)
  const hero = room.encounter?.combatants[0]
  for (const { id } of hero?.effects ?? []) {
    removeEffect(room, gm, { targetId: hero?.id ?? '', effectId: id })
  }
  expect(redrawn()).toBe(true)
  expect(sizesFor(room, ann.id)).toEqual([1])
  addEffectToSelf(room, ann, { ref: 'enlarged' })
  for (let i = 1; i <= 19; i++) addEffectToSelf(room, ann, { name: `Note ${i}` })
  redrawn()
  addEffectToSelf(room, ann, { name: 'One too many' })
  expect(redrawn()).toBe(true)
  expect(addEffectToSelf(room, bob, { ref: 'blessed' })).toEqual({
    error: 'Make a character first.',
  })
})

test('nobody joins the fight by an effect that was refused', () => {
  const { core, room, ann } = fight()
  core.encounters.clear(room)
  expect(core.encounters.addEffectToSelf(room, ann, {})).toEqual({ error: 'Name the effect.' })
  expect(room.encounter?.combatants).toEqual([])
})
