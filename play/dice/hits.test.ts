import { expect, test } from 'vitest'
import { template } from '../../ground/packs/template.ts'
import { diceShow } from './fixtures/loaded-dice.ts'
import { countHits } from './hits.ts'
import { rollFormula } from './roll.ts'

test.each([
  ['2d6', [3, 4], '0 hits (5 or more)'],
  ['3d6', [5, 6, 4], '2 hits (5 or more)'],
  ['3d6kh1+1d6', [6, 5, 4, 2], '1 hit (5 or more)'],
  // A sum is a sum.
  ['2d6+3', [6, 6], undefined],
  ['2d8', [6, 6], undefined],
])('a pool of %s that shows %j has %s', (notation, faces, text) => {
  const pool = template({ id: 'pool', name: 'Pool', pool: true })
  diceShow(...faces)
  const rolled = rollFormula(notation)
  if ('error' in rolled) throw new Error(rolled.error)
  expect(countHits(pool, rolled)?.text).toBe(text)
  expect(countHits(template({ id: 'one', name: 'One', pool: false }), rolled)).toBeNull()
})
