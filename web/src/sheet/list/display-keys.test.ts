import { expect, test } from 'vitest'
import type { SheetRow } from '../../../../engine/types.ts'
import { indexCatalog } from '../catalog/catalog-index.ts'
import type { PackListFile } from '../pack-file.ts'
import { RollChips } from './RollChips.tsx'
import { summaryText } from './summary.ts'

test('a list is shown though its game system has single values where lists belong', () => {
  const list: PackListFile = JSON.parse(`{
    "key": "weapons",
    "columns": [{ "key": "damage" }],
    "rolls": [{ "key": "hit", "showWhen": { "column": "thrown", "is": false } }, { "key": "harm" }],
    "summary": "damage",
    "picker": "damage",
    "filters": { "key": "damage" }
  }`)
  const roll = (key: string) => ({ key, name: key, notation: '1d6', error: null })
  const row: SheetRow = {
    index: 0,
    values: { damage: '1d6' },
    rolls: [roll('hit'), roll('harm')],
    ref: null,
    tags: [],
  }
  const chips = RollChips({ list, row, disabled: false, onRoll() {} })
  expect(chips.map(({ key }) => key)).toEqual(['harm'])
  expect(summaryText(list, row.values)).toBe('')
  const { groups } = indexCatalog([{ key: 'axe' }], list, list.picker ?? [], list.filters)
  expect(groups).toMatchObject([{ entries: [{ name: 'axe', facts: '' }] }])
})
