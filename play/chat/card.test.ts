import { expect, test } from 'vitest'
import type { CardList } from '../../protocol/index.ts'
import { play } from '../encounter/fixtures/play.ts'
import { buildShare, cardLists, cardOf } from './card.ts'

const BOOK: CardList = {
  columns: [
    { key: 'damage', name: 'Damage', default: '1d4' },
    { key: 'school' },
    { key: 'finesse', name: 'Finesse' },
    { key: 'count', name: 'Count' },
    { key: 'kept', name: 'Kept' },
    { key: 'description', name: 'About it' },
  ],
  cardSkip: ['kept'],
}

test('a card leaves out what says nothing, and what every such thing has', () => {
  const values = { damage: '1d4', school: 'Fog', finesse: true, count: 0, kept: 'in a box' }
  expect(cardOf(BOOK, { ...values, description: 'Sharp.' })).toEqual({
    title: 'Item',
    facts: [
      { name: 'school', value: 'Fog' },
      { name: 'Finesse', value: 'Yes' },
    ],
    prose: [{ name: 'About it', text: 'Sharp.' }],
  })
})

test('long prose is cut with a sign that it goes on, and what follows is left out', () => {
  const values = { name: 'Book', description: 'x'.repeat(2500), higher: 'More.' }
  const { prose } = cardOf({ ...BOOK, detail: ['description', 'higher'] }, values)
  expect(prose).toEqual([{ name: 'About it', text: `${'x'.repeat(2000)}…` }])
})

test('a card is made of the seat’s own sheet and of the game’s book, and of nothing a page says', () => {
  const { core, sit, build, pack } = play()
  const lists = { weapons: [{ ref: 'longsword', damage: '2d8' }] }
  const character = build(sit('Ann'), { fields: { class: 'wizard', level: 2 } }, lists)
  const sheet = core.resolveCharacter(pack, character)
  const books = cardLists(core.packText(pack))
  const share = (ref: Record<string, unknown>, of: typeof sheet | null = sheet) =>
    buildShare(pack, of, ref, books)

  expect(share({ kind: 'row', list: 'weapons', index: '0', title: 'Excalibur' })).toMatchObject({
    card: {
      kind: 'row',
      listName: 'Weapons',
      index: 0,
      name: null,
      title: 'Longsword',
      facts: [{ name: 'Damage', value: '2d8' }, {}, {}, { name: 'Pounds', value: '3' }],
    },
  })
  expect(share({ kind: 'catalog', list: 'spells', name: 'Cure Wounds' })).toMatchObject({
    card: {
      facts: [{ name: 'School', value: 'Abjuration' }, {}, {}, {}, {}, {}],
      index: null,
      name: 'Cure Wounds',
      prose: [{}, { name: 'With a higher slot or level' }],
    },
  })
  expect(share({ kind: 'feature', set: 'class', key: 'wizardScholar2' })).toMatchObject({
    card: {
      listName: 'Class features',
      title: 'Scholar',
      facts: [{ name: 'Level', value: '2' }, {}, { name: 'From', value: 'Wizard' }],
    },
  })

  const gone = { error: 'That isn’t on your sheet any more.' }
  expect(share({ kind: 'row', list: 'weapons', index: 3 })).toEqual(gone)
  expect(share({ kind: 'row', list: 'weapons', index: 0 }, null)).toEqual(gone)
  expect(share({ kind: 'catalog', list: 'spells' })).toEqual({ error: 'That isn’t in the book.' })
  expect(share({ kind: 'row', list: 'secrets' })).toEqual({
    error: 'That list isn’t in this game.',
  })
  expect(share({ kind: 'feature', set: 'class', key: 'rage' })).toEqual({
    error: 'You don’t have that feature.',
  })
  expect(share({})).toEqual({ error: 'Share what?' })
})
