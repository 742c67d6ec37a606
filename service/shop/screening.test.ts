import { expect, test } from 'vitest'
import { screen } from './screening.ts'

const MINE = { rights: 'mine', agreed: true }
const BOOK = 'names a commercial book'

test.each([
  ['Stats from the MONSTER MANUAL.', 'MONSTER MANUAL', BOOK],
  ['The Players Handbook says', 'Players Handbook', BOOK],
  ["See xanathar's list", "xanathar's", BOOK],
  ['Xanathars', 'Xanathars', BOOK],
  ['Notashas', 'tashas', BOOK],
  ['Page 12 of 300', 'Page 12 of 300', 'looks like a page out of a scanned book'],
  ['© 2024', '© 2024', 'carries a copyright line'],
  ['(C)2026 and (C)2027', '(C)2026', 'carries a copyright line'],
  [`©${' '.repeat(90)}2024`, `©${' '.repeat(59)}`, 'carries a copyright line'],
])('somebody reads “%s” before it is sold', (text, found, what) => {
  const flags = [{ what, found, weak: false }]
  const all = { ok: true, refusals: [], flags, needsReview: true, why: what }
  expect(screen({ name: 'Mine', text }, MINE)).toEqual(all)
  const open = { ok: true, flags: [{ what, found, weak: true }], needsReview: false, why: null }
  expect(screen({ text }, { ...MINE, rights: 'open' })).toMatchObject(open)
})

test.each([
  ['an ordinary adventure', { text: 'A pathfinding wizard on the coast. Page 1 of 20.' }],
  ['words of two fields', { name: 'Monster', description: 'Manual' }],
  ['nothing at all', {}],
])('%s is left alone', (_, item) => {
  const fine = { ok: true, refusals: [], flags: [], needsReview: false, why: null }
  expect(screen(item, MINE)).toEqual(fine)
})

test('only an open question refuses, whatever was written', () => {
  const text = 'All rights reserved. Paizo.'
  const unanswered = screen({ text }, { rights: 'constructor', agreed: 'true' })
  expect(unanswered.refusals.map((each) => each.split(' ')[0])).toEqual(['Say', 'Accept'])
  expect(unanswered).toMatchObject({
    ok: false,
    why: "names a publisher or its line; carries somebody's copyright notice",
  })
  expect(screen({}, { rights: 'MINE', agreed: true }).ok).toBe(false)
})
