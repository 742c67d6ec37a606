import { expect, test } from 'vitest'
import { cents, clean, money } from './items.ts'

test.each([
  ['$1,234.50', 123450],
  [' 4.99 ', 499],
  ['12,50', undefined],
  ['1.234,50', undefined],
  [4.99, 499],
  ['$', 0],
  [0, 0],
  [100_000, 10_000_000],
  ['', null],
  [null, null],
  [undefined, null],
  [100_000.01, undefined],
  ['-1', undefined],
  ['abc', undefined],
  [Number.NaN, undefined],
  [{ toString: 1 }, undefined],
])('%s is %s cents', (typed, price) => {
  expect(cents(typed)).toBe(price)
})

test('prices read as people write them', () => {
  expect([null, 0, 499, 123450].map(money)).toEqual([
    'Not priced yet',
    '$0.00',
    '$4.99',
    '$1,234.50',
  ])
})

const pro = { kind: 'tier', name: 'Pro', grants: { tier: 'pro' } }
const kinds = 'Pick what kind of thing it is: a game system, content, or a membership.'

test.each([
  [{ kind: 'constructor', name: 'x' }, kinds],
  [{}, kinds],
  [{ kind: 'tier', name: ' <> ', price: 'x' }, 'Give it a name.'],
  [{ ...pro, price: 'x' }, 'That price isn’t a number of dollars (like 4.99).'],
  [{ ...pro, interval: 'week' }, 'A membership is paid by the month or the year.'],
  [
    { ...pro, grants: { tier: 'free' } },
    'Which membership does it give: Pro, Elite, Mythic, or Ultimate?',
  ],
  [{ ...pro, kind: 'system' }, 'Which game system does it give?'],
  [{ ...pro, kind: 'system', grants: { systemId: '../up' } }, 'Which game system does it give?'],
  [
    { ...pro, kind: 'content' },
    'What kind of content: a rulebook, a bestiary, art, or an adventure?',
  ],
])('an item can’t be %j', (input, error) => {
  expect(clean(input, null)).toEqual({ error })
})

test('what a form leaves out stays as it was', () => {
  const input = { kind: 'content', name: 'Beasts\n<b>', price: 8, grants: { contentKind: 'art' } }
  const made = clean({ ...input, description: 'Forty-one.', published: 'yes' }, null)
  if ('error' in made) throw new Error(made.error)
  expect(made.item).toMatchObject({ name: 'Beastsb', price: 800, published: false, interval: null })

  const changed = clean({ grants: { contentKind: 'bestiary' }, published: true }, made.item)
  if ('error' in changed) throw new Error(changed.error)
  const { id, createdAt, grants } = made.item
  const contentId = 'contentId' in grants ? grants.contentId : ''
  expect(contentId).toMatch(/^content-[0-9a-f]{10}$/)
  expect(changed.item).toMatchObject({ id, createdAt, price: 800, description: 'Forty-one.' })
  expect(changed.item).toMatchObject({
    published: true,
    grants: { contentId, contentKind: 'bestiary' },
  })

  const plan = clean({ ...pro, interval: '' }, made.item)
  expect(plan).toMatchObject({ item: { kind: 'tier', interval: 'month', grants: { tier: 'pro' } } })
})
