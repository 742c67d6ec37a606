import { expect, test } from 'vitest'
import { template } from '../../ground/packs/template.ts'
import { makeJudge } from './judge.ts'

const draft = (more: object = {}) => ({
  ...template({ id: 'harbour', name: 'Harbour', pool: false }),
  ...more,
})
const COMBAT = { health: [{ when: 'hp > 0', name: 'Dry', color: '#0000ff' }] }

test('a working draft comes with the sheet of somebody who plays it', () => {
  const judge = makeJudge()
  const first = judge(draft({ combat: COMBAT }))
  if (!first.ok) expect.fail(JSON.stringify(first.problems))
  expect(first.sheet).toMatchObject({
    health: { name: 'Dry' },
    healthScale: [
      { from: 0, upTo: 0, name: 'Down' },
      { from: 1, upTo: 22 },
    ],
  })
  expect(first.sheet).not.toHaveProperty('scope')

  const strong = { ...first.character, attributes: { might: 18 } }
  expect(judge(draft(), strong)).toMatchObject({
    sheet: { values: { mightMod: 4 } },
    character: { attributes: { might: 18, agility: 10 } },
  })
  // Somebody is typing 20 as the highest score.
  const attributes = draft().attributes.map((each) => ({ ...each, max: 2, default: 1 }))
  expect(judge(draft({ attributes }), strong)).toMatchObject({
    sheet: { values: { might: 2 } },
    character: { attributes: { might: 18 } },
  })
  expect(judge(draft(), { ...strong, systemId: 'coast' })).toMatchObject({
    character: { systemId: 'harbour', attributes: { might: 10 } },
  })
  const nobody = judge(draft({ combat: COMBAT, resources: [], derived: [] }))
  expect(nobody).toMatchObject({ ok: true })
  expect(nobody).not.toHaveProperty('sheet.health')
})

test('what is wrong is told by the path of its box, and what is no draft at all in a sentence', () => {
  const judge = makeJudge()
  const derived = [{ key: 'armor', name: 'Armor', formula: '10 + migth' }]
  expect(judge(draft({ derived, resources: [], sheet: {} }))).toEqual({
    ok: false,
    problems: [
      {
        path: 'derived.0.formula',
        severity: 'error',
        message: '"armor" refers to "migth", which this pack never defines',
        hint: 'did you mean "might"?',
      },
      expect.objectContaining({ severity: 'warning', hint: expect.any(String) }),
    ],
  })
  const bottomless = JSON.parse(`${'['.repeat(100_000)}${']'.repeat(100_000)}`)
  for (const unreadable of [undefined, 'harbour', draft({ more: bottomless })]) {
    expect(judge(unreadable)).toEqual({
      ok: false,
      problems: [{ path: '', severity: 'error', message: 'That draft could not be read.' }],
    })
  }
})
