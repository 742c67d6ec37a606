import { expect, test } from 'vitest'
import { type AnimatedRoll, effectForRoll, forViewer, variantFor } from './animations.ts'

const fx = (name: string) => ({ fx: name })
const row = (name: string) => ({ values: { fx: name } })

test.each<[string, AnimatedRoll, string | null]>([
  ['a weapon without a choice', { attack: true }, 'swing'],
  ['its damage', { damage: true, entry: fx('arrow') }, null],
  ['a bow', { attack: true, entry: fx('arrow') }, 'arrow'],
  ['a row with its own', { attack: true, entry: fx('arrow'), row: row('bullet') }, 'bullet'],
  ['a row that leaves it open', { attack: true, entry: fx('arrow'), row: row('None') }, 'arrow'],
  ['a misspelt one', { attack: true, entry: fx('arow') }, 'swing'],
  ['a spell that burns', { casting: true, damage: true, entry: fx('fireball') }, 'fireball'],
  ['its saving throw', { casting: true, entry: fx('fireball') }, null],
  ['a spell attack without a choice', { casting: true, attack: true }, 'bolt'],
  ['a spell that only shines', { casting: true, attack: true, entry: fx('cast') }, 'bolt'],
  ['its damage', { casting: true, damage: true, entry: fx('cast') }, null],
])('%s', (_what, roll, kind) => {
  expect(effectForRoll(roll)).toBe(kind)
})

test('a viewer gets no place of a token out of its sight', () => {
  const effect = { id: 'e', kind: 'arrow', variant: null, at: 1 } as const
  const archer = { id: 'archer', x: 0.1, y: 0.2 }
  const goblin = { id: 'goblin', x: 0.3, y: 0.4 }
  const here = { x: 0.1, y: 0.2 }
  const there = { x: 0.3, y: 0.4 }
  expect(forViewer(effect, archer, goblin, 'all')).toEqual({ ...effect, from: here, to: there })
  expect(forViewer(effect, archer, goblin, new Set(['archer']))).toMatchObject({
    from: here,
    to: null,
  })
  expect(forViewer(effect, archer, goblin, new Set(['goblin']))).toMatchObject({
    from: null,
    to: there,
  })
  expect(forViewer(effect, archer, null, 'all').to).toBeNull()
})

test('about one missile in twenty is golden, and nothing else ever', () => {
  const golden = Array.from({ length: 20_000 }, () => variantFor('missile')).filter(Boolean).length
  expect(golden).toBeGreaterThan(800)
  expect(golden).toBeLessThan(1200)
  expect(Array.from({ length: 1000 }, () => variantFor('bolt')).some(Boolean)).toBe(false)
})
