import { expect, test } from 'vitest'
import { vitalityOf } from './vitality.ts'

const SCALE = [
  { from: 0, upTo: 0, name: 'Down', color: '#888888' },
  { from: 1, upTo: 10, name: 'Injured', color: '#cc8800' },
  { from: 11, upTo: 20, name: 'Healthy', color: '#44aa44' },
]

test('the heart takes the game’s word and colour for as many hit points as are left', () => {
  expect(vitalityOf(7, 20, SCALE)).toEqual({
    wounded: 13,
    fraction: 0.35,
    down: false,
    word: 'Injured',
    color: '#cc8800',
  })
  expect(vitalityOf(0, 20, SCALE)).toMatchObject({ wounded: 20, down: true, word: 'Down' })
})

test('without such words it is green, gold or red by how full it is', () => {
  const colors = [20, 10, 5, 0].map((current) => vitalityOf(current, 20, null).color)
  expect(colors).toEqual(['var(--good)', 'var(--gold)', 'var(--bad)', 'var(--bad)'])
  expect(vitalityOf(0, 0, undefined)).toMatchObject({ fraction: 0, down: false, word: null })
})
