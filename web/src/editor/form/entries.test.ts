import { expect, test } from 'vitest'
import { addEntry, type Form, nameEntry, removeEntry, setEntry, showNumber } from './entries.ts'
import { onStatRow } from './sheet-places.ts'

const row = (...stats: string[]) => ({ type: 'statRow', stats })
const start: Form = {
  fresh: new Set(),
  draft: {
    attributes: [{ key: 'might', name: 'Might' }],
    derived: [{ key: 'guard', name: 'Guard', formula: 'max(might, 3) + fortune' }],
    skillMod: 'attributeValue + rank',
    sheet: { tabs: [{ sections: [{ type: 'columns', of: [row('guard')] }] }, { sections: [] }] },
    catalogs: { feats: [] },
  },
}

/** As somebody types it, letter by letter. */
const typed = (form: Form, name: string, at: number): Form =>
  [...name].reduce((now, _, end) => nameEntry('derived', at, name.slice(0, end + 1))(now), form)

test('a new number takes its key along while its name is typed, and no formula for something else', () => {
  const added = addEntry('derived', 'Number', { formula: '0' })(start)
  expect(added.fresh).toEqual(new Set(['number']))
  for (const name of ['Maximum luck', 'Ranking', 'Fortune']) {
    const { draft, fresh } = typed(added, name, 1)
    const key = { 'Maximum luck': 'maximumLuck', Ranking: 'ranking', Fortune: 'fortune' }[name]
    expect(draft).toMatchObject({
      derived: [{ formula: 'max(might, 3) + fortune' }, { key, name, formula: '0' }],
      skillMod: 'attributeValue + rank',
      // Where the sheet has such numbers already, though they stand inside another section.
      sheet: { tabs: [{ sections: [{ of: [row('guard', key ?? '')] }] }, { sections: [] }] },
    })
    expect(fresh).toEqual(new Set([key]))
  }
})

test('a saved key stays whatever its entry is called', () => {
  const { draft } = typed(start, 'Shield', 0)
  expect(draft.derived).toMatchObject([{ key: 'guard', name: 'Shield' }])
})

test('the modifier of an ability goes by the name that the ability is given', () => {
  const derived = [{ key: 'mightMod', name: 'Might Modifier', formula: 'might' }]
  const form = { ...start, draft: { ...start.draft, derived } }
  const { draft } = nameEntry('attributes', 0, 'Brawn')(form)
  expect(draft.derived).toMatchObject([{ key: 'mightMod', name: 'Brawn Modifier' }])
})

test('what leaves the game leaves the sheet, and formulas that read it stay to be found', () => {
  const { draft } = removeEntry('derived', 0)(start)
  expect(draft).toMatchObject({
    derived: [],
    sheet: { tabs: [{ sections: [{ of: [row()] }] }, {}] },
  })
  const { draft: weak } = removeEntry('attributes', 0)(start)
  expect(weak.derived).toBe(start.draft.derived)
})

test('a number is put on the sheet and taken off it', () => {
  const hidden = showNumber('guard', false)(start)
  expect(onStatRow(start.draft)('guard')).toBe(true)
  expect(onStatRow(hidden.draft)('guard')).toBe(false)
  expect(showNumber('guard', true)(hidden)).toEqual(start)
})

test('an edit copies nothing but what it changes', () => {
  const { draft } = setEntry('derived', 0, { formula: '1', name: undefined })(start)
  expect(draft.derived).toEqual([{ key: 'guard', formula: '1' }])
  expect(draft.catalogs).toBe(start.draft.catalogs)
  expect(draft.sheet).toBe(start.draft.sheet)
  expect(start.draft.derived).toMatchObject([{ name: 'Guard' }])
})
