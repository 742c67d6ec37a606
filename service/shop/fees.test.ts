import { expect, test } from 'vitest'
import { agreement, hasAgreed, schedule, split, wordsFor } from './fees.ts'

test.each([
  [599, {}, 29, '$5.99 and up'],
  [598, {}, 59, 'under $5.99'],
  [499.9, {}, 49, 'under $5.99'],
  [1, {}, 0, 'under $5.99'],
  [100_000, {}, 5000, '$5.99 and up'],
  [0, {}, 0, 'free'],
  [-5, {}, 0, 'free'],
  [Number.NaN, {}, 0, 'free'],
  [700, { source: 'publisher' }, 0, 'not user content'],
  [700, { source: 'nobody' }, 0, 'an unknown source, so nothing is taken'],
  [700, { freeWeek: true }, 0, 'given away during a free week we ran'],
  [700, { version: '2020-01-01' }, 0, 'no fee schedule called 2020-01-01'],
])('of %s cents sold with %j the service keeps %s', (price, how, fee, why) => {
  const gross = Math.max(0, Math.floor(price || 0))
  expect(split(price, how)).toMatchObject({ gross, fee, net: gross - fee, why })
})

test('an agreement is one account’s for one item, and nothing changes it later', () => {
  const made = agreement({ accountId: 'ann', itemId: 'beasts' })
  if ('error' in made) throw new Error(made.error)
  const terms = made.agreement
  for (const band of terms.bands) band.percent = 90
  expect(schedule(terms.version)?.bands[1]?.percent).toBe(10)
  expect(hasAgreed({ terms }, 'ann')).toBe(true)
  for (const other of [{ accountId: 'bo' }, { acceptedAt: 0 }, { version: '2020-01-01' }]) {
    expect(hasAgreed({ terms: { ...terms, ...other } }, 'ann')).toBe(false)
  }
  expect(hasAgreed({ terms: { ...terms, accountId: '' } }, '')).toBe(false)
  expect(hasAgreed({}, 'ann')).toBe(false)
  expect(agreement({ accountId: 'ann', itemId: '' })).toHaveProperty('error')
  expect(agreement({ accountId: 'ann', itemId: 'x', version: 'old' })).toHaveProperty('error')
  expect(wordsFor('old')).toBe('')
})
