import { expect, test } from 'vitest'
import { problemsOf, tinyPack } from '../fixtures/tiny-pack.ts'

function withTotal(total: Record<string, unknown>) {
  const columns = [
    { key: 'title', name: 'Title' },
    { key: 'weight', name: 'Weight', type: 'number' },
    { key: 'worn', name: 'Worn', type: 'boolean' },
    { key: 'state', name: 'State', type: 'select', options: ['Carried', 'Worn'] },
  ]
  return {
    lists: [{ key: 'gear', name: 'Gear', columns, provides: [{ name: 'load', ...total }] }],
  }
}

test('a total is compiled with lists of the values that count, and formulas may read it', () => {
  const total = { column: 'weight', when: 'state', is: 'Worn', where: { title: 'Shield' } }
  const derived = [{ key: 'speed', name: 'Speed', formula: '30 - gear.load' }]
  expect(tinyPack({ ...withTotal(total), derived }).lists[0]?.provides).toEqual([
    {
      at: 0,
      name: 'load',
      column: 'weight',
      value: 1,
      combine: 'sum',
      when: 'state',
      is: ['Worn'],
      multiplyBy: null,
      where: [{ column: 'title', values: ['Shield'] }],
      tagBonus: null,
      ref: null,
      default: 0,
    },
  ])
})

test.each([
  [{ name: 'the load' }, /provides\.0: provides 0 of list "gear" needs a usable "name"/],
  [
    { combine: 'average' },
    /combine: .*combines by "average"\nuse one of: sum, max, min, any, count/,
  ],
  [{ column: 'title' }, /column: .*"column" must name a number or boolean column of list "gear"/],
  [{ when: 'state' }, /when: .*"when" must name a boolean column/],
  [{ when: 'worn', is: 'Worn' }, /when: .*"when" must name a select or text column/],
  [{ where: ['Shield'] }, /where: .*"where" must be an object of column: value/],
  [{ where: { size: 1 } }, /where\.size: .*list "gear" has no column "size"/],
  [
    { where: { state: ['Worn', 'Lost'] } },
    /where\.state: .*where state: "Lost" is not one of: Carried, Worn/,
  ],
])('a total with %j is reported once, where the fault is', (total, problem) => {
  expect(problemsOf(withTotal(total))).toEqual([expect.stringMatching(problem)])
})
