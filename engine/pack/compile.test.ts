import { expect, test } from 'vitest'
import type { Pack, Problem } from '../types.ts'
import { loadPack } from './load.ts'

/** A pack without a fault, so that every problem comes from what a test adds. */
const SOUND = {
  id: 'small-game',
  name: 'Small Game',
  version: '1.0.0',
  sheet: { tabs: [{ key: 'main', sections: [] }] },
  attributes: [{ key: 'str', name: 'Strength', min: 1 }],
}

function load(blocks: object) {
  return loadPack(JSON.stringify({ ...SOUND, ...blocks }))
}

function compiled(blocks: object): Pack {
  const { pack, problems } = load(blocks)
  if (!pack) throw new Error(JSON.stringify(problems))
  return pack
}

/** "path: message" and the hint, where there is one. */
function told({ path, message, hint }: Problem): string[] {
  return [`${path}: ${message}`, ...(hint ? [hint] : [])]
}

const named = (key: string, more: object = {}) => ({ key, name: key, ...more })
const KEY_HINT =
  'keys are used inside formulas, so: letters, numbers and underscore, not starting with a number'

test.each<[string, object, string[]]>([
  [
    'an id in capitals',
    { id: 'Small_Game' },
    [
      `id: "id" is "Small_Game", which isn't in the expected format`,
      'lowercase letters, numbers and dashes only (it becomes part of a filename)',
    ],
  ],
  ['a blank name', { name: ' ' }, ['name: "name" is required and must be a non-empty string']],
  ['a block that is no list', { skills: null }, ['skills: "skills" must be a list, got null']],
  ['an entry that is no object', { skills: [7] }, ['skills.0: skills[0] must be an object']],
  ['an entry without a key', { skills: [{}] }, ['skills.0: skills[0] is missing "key"']],
  [
    'a key no formula could name',
    { skills: [named('2h')] },
    ['skills.0.key: "2h" is not a usable key', KEY_HINT],
  ],
  [
    'a reserved key',
    { fields: [named('min')] },
    ['fields.0.key: "min" is a reserved name', 'the engine already uses it -- try "minValue"'],
  ],
  [
    'a key that is taken',
    { derived: [named('str', { formula: '1' })] },
    ['derived.0.key: duplicate key "str" (already defined as an attribute)'],
  ],
  [
    'an attribute upside down',
    { attributes: [named('str', { min: 3, max: 1 })] },
    ['attributes.0.min: attribute "str" has min 3 above max 1'],
  ],
  [
    'an unknown field type',
    { fields: [named('born', { type: 'date' })] },
    [
      'fields.0.type: field "born" has type "date"',
      'allowed: number, text, boolean, select, attribute, choice',
    ],
  ],
  [
    'a select without options',
    { fields: [named('size', { type: 'select' })] },
    ['fields.0: select field "size" needs an "options" list'],
  ],
  [
    'a choice from nothing',
    { fields: [named('class', { type: 'choice' })] },
    ['fields.0: choice field "class" needs a "catalog" to choose from'],
  ],
  [
    'a choice from a missing catalog',
    { fields: [named('class', { type: 'choice', catalog: 'classes' })] },
    [
      `fields.0.catalog: choice field "class" uses catalog "classes", which this pack doesn't define`,
    ],
  ],
  [
    'an attribute field without an attribute',
    { fields: [named('cast', { type: 'attribute' })] },
    [
      `fields.0.default: attribute field "cast" defaults to "", which isn't an attribute`,
      'one of: str',
    ],
  ],
  [
    'a derived stat without a formula',
    { derived: [named('ac')] },
    [
      'derived.0: derived stat "ac" has no "formula"',
      'a derived stat is calculated -- if a player types it by hand, it belongs in "fields"',
    ],
  ],
  [
    'a formula that does not parse',
    { derived: [named('ac', { formula: '1 + * 2' })] },
    ['derived.0.formula: "ac": unexpected "*"', `1 + * 2\n${' '.repeat(19)}^`],
  ],
  [
    'a misspelt name',
    { derived: [named('ac', { formula: '10 + stt' })] },
    [
      'derived.0.formula: "ac" refers to "stt", which this pack never defines',
      'did you mean "str"?',
    ],
  ],
  [
    'an attribute by its name',
    { derived: [named('ac', { formula: '10 + Strength' })] },
    [
      'derived.0.formula: "ac" refers to "Strength", which this pack never defines',
      'write "str", the key of Strength',
    ],
  ],
  [
    'a key with a capital',
    { attributes: [named('grit')], derived: [named('ac', { formula: '10 + Grit' })] },
    [
      'derived.0.formula: "ac" refers to "Grit", which this pack never defines',
      'did you mean "grit"?',
    ],
  ],
  [
    'arithmetic with text',
    { fields: [named('race')], derived: [named('ac', { formula: 'race' })] },
    [
      'derived.0.formula: "ac" does arithmetic with "race", but "race" is a text field',
      'change the field type to "number", or use a different value here',
    ],
  ],
  [
    'a derived stat that reads a maximum',
    {
      resources: [named('hp', { max: 5 })],
      derived: [named('ac', { formula: 'resources.hp.max' })],
    },
    [
      'derived.0.formula: "ac" reads resources.hp.max, but resource maximums are calculated after derived stats',
      'move the calculation into a derived stat and point the resource "max" at that instead',
    ],
  ],
  [
    'a bar measured against nothing',
    { derived: [named('xp', { formula: '1', display: 'bar' })] },
    [
      'derived.0.display: "xp" asks to be drawn as a bar but has no "outOf"',
      'a bar is a fraction, so it needs the number it is measured against',
    ],
  ],
  [
    'a bar measured against a stranger',
    { derived: [named('xp', { formula: '1', display: 'bar', outOf: 'next' })] },
    [
      'derived.0.outOf: "xp" is measured out of "next", which nothing defines',
      'name an attribute, a field or another derived stat',
    ],
  ],
  [
    'a loop',
    {
      derived: [
        named('x', { formula: 'ac' }),
        named('ac', { formula: '10 + shield' }),
        named('shield', { formula: 'ac - 10' }),
      ],
    },
    [
      'derived.1.formula: these derived stats depend on each other in a loop: ac -> shield -> ac',
      'nothing can be calculated first, so the sheet could never be drawn -- break the loop',
    ],
  ],
  [
    'a pool without a maximum',
    { resources: [named('hp')] },
    ['resources.0: resource "hp" needs a "max" (a number or a formula)'],
  ],
  [
    'a pool with half a start',
    { resources: [named('hp', { max: 5, start: 'half' })] },
    ['resources.0.start: resource "hp" has start "half"', 'use "full" or a number'],
  ],
  [
    'a recovery that does not parse',
    { resources: [named('hp', { max: 5, recover: { short: '1 +' } })] },
    [
      'resources.0.recover.short: resource "hp" recover.short: unexpected the end of the formula',
      'use "all", "empty", or a formula for how much comes back',
    ],
  ],
  [
    'a maximum of unknown names',
    { resources: [named('hp', { max: 'stamina' })] },
    ['resources.0.max: "hp" refers to "stamina", which this pack never defines'],
  ],
  [
    'a skill of no attribute',
    { skills: [named('stealth', { attribute: 'dex' })] },
    [
      `skills.0.attribute: skill "stealth" is linked to attribute "dex", which this pack doesn't define`,
      'defined attributes: str',
    ],
  ],
  [
    'a skill modifier of unknown names',
    { skillMod: 'attributeMod + bonus' },
    [
      'skillMod: "skillMod" refers to "bonus", which this pack never defines',
      'per-skill values available here: proficient, attributeMod, attributeValue, attribute, rank, value, mod, magicBonus',
    ],
  ],
  [
    'a skill level that is no object',
    { skillLevels: ['Trained'] },
    [
      'skillLevels.0: each skill level must be an object like { "name": "Proficient", "proficient": true }',
    ],
  ],
  [
    'a template that breaks after its dice',
    { rollTemplates: [named('check', { formula: '1d20 + {attributeMod} + )' })] },
    [
      'rollTemplates.0.formula: roll template "check": unexpected ")"',
      `1d20 + {attributeMod} + )\n${' '.repeat(15 + 24)}^`,
    ],
  ],
  [
    'two roll modes of one key',
    { rollModes: [named('luck'), named('luck')] },
    ['rollModes.1.key: duplicate roll mode "luck"'],
  ],
  [
    'a swap that is a list',
    { rollModes: [named('luck', { swap: [] })] },
    ['rollModes.0.swap: roll mode "luck": "swap" must be an object', 'like { "1d20": "2d20kh1" }'],
  ],
  [
    'a swap of more than a die',
    { rollModes: [named('luck', { swap: { 'd20+1': 'x' } })] },
    [
      'rollModes.0.swap.d20+1: roll mode "luck" swaps "d20+1" for "x", but both sides must be single dice terms',
      'like "1d20" or "2d20kh1"',
    ],
  ],
  [
    'experience in no field',
    { experience: { field: 'xp' } },
    [
      `experience.field: "experience" counts up the field "xp", which this pack doesn't define`,
      'add it to "fields" -- experience is something a player earns, not something calculated',
    ],
  ],
  [
    'a coin in no number field',
    { fields: [named('gold')], currency: { denominations: [{ field: 'gold' }] } },
    [
      'currency.denominations.0.field: the coin "0" is kept in the field "gold", which is not a number field on this pack',
    ],
  ],
  [
    'a coin without a field',
    { currency: { denominations: [{ short: 'gp' }] } },
    [
      'currency.denominations.0.field: the coin "gp" is kept in the field "(none)", which is not a number field on this pack',
    ],
  ],
])('%s is told once, with its place', (_, blocks, expected) => {
  const { ok, problems } = load(blocks)
  expect(problems.map(told)).toEqual([expected])
  expect(ok).toBe(false)
})

test.each<[string, object, string[]]>([
  [
    'no sheet',
    { sheet: { tabs: [] } },
    [
      'sheet: this pack has no sheet layout, so the character sheet will be empty',
      'add sheet.tabs[] describing how to draw the character',
    ],
  ],
  ['a tab without sections', { sheet: { tabs: [{}] } }, ['sheet.tabs.0: tab "0" has no sections']],
  [
    'a section that shows nothing',
    { sheet: { tabs: [{ sections: [{ of: [{ items: [{ toggle: 'strenght' }] }] }] }] } },
    [
      `sheet.tabs.0.sections.0.of.0: the sheet shows "strenght", which this pack doesn't define`,
      'it will be skipped when the sheet is drawn',
    ],
  ],
  [
    'a section with a missing template',
    { sheet: { tabs: [{ sections: [{ fields: ['str'], rollWith: 'nope' }] }] } },
    [
      `sheet.tabs.0.sections.0: the sheet rolls with template "nope", which this pack doesn't define`,
      'the section will be drawn, but without roll buttons',
    ],
  ],
  [
    'an entry without a name',
    { skills: [{ key: 'stealth' }] },
    ['skills.0: skills[0] "stealth" has no display "name"'],
  ],
  [
    'a template of a name first known in the roll',
    { rollTemplates: [named('check', { formula: '2d20kh1 + magic + value.x' })] },
    [
      `rollTemplates.0.formula: roll template "check" uses "magic", which isn't defined in this pack`,
      'fine if it comes from the thing being rolled; otherwise it will be treated as 0',
    ],
  ],
])('%s is only a warning', (_, blocks, expected) => {
  const { ok, problems } = load(blocks)
  expect(problems.map(told)).toEqual([expected])
  expect(ok).toBe(true)
})

test('a key that formulas leave out is warned of, and an error only where one reads it', () => {
  const fields = [named('__proto__', { type: 'number' })]
  expect(load({ fields })).toMatchObject({
    ok: true,
    problems: [{ path: 'fields.0.key', message: 'no formula can read "__proto__"' }],
  })
  const derived = [named('ac', { formula: '10 + __proto__' })]
  expect(load({ fields, derived }).ok).toBe(false)
})

test('a fault is shown at its place in the file, whatever was left out before it', () => {
  const { problems } = load({
    derived: [named('first'), named('ac', { formula: 'nope' })],
  })
  expect(problems.map(({ path }) => path)).toEqual(['derived.0', 'derived.1.formula'])
})

test('what a pack leaves out has a default', () => {
  const pack = compiled({
    publisher: '',
    attribution: '',
    unknown: 1,
    fields: [{ ...named('mood') }, named('hurt', { type: 'boolean' })],
    resources: [
      named('hp', { max: 'str * 2', recoverOn: 'shortRest' }),
      named('dice', { max: 3, display: 'dice', die: 'str', recover: { short: 1 }, start: 0 }),
    ],
    skillLevels: [{}, { proficient: true }],
  })
  expect(pack).toMatchObject({
    publisher: null,
    attribution: '',
    dice: { default: '1d20' },
    attributes: [{ default: 1, max: null }],
    fields: [
      { type: 'text', default: '' },
      { type: 'boolean', default: false },
    ],
    resources: [
      {
        maxFormula: { variables: ['str'] },
        start: 'full',
        display: 'bar',
        dieFormula: null,
        recover: { short: { mode: 'all' }, long: { mode: 'all' } },
      },
      {
        maxValue: 3,
        start: 0,
        dieFormula: { formula: 'str', variables: ['str'] },
        recover: { short: { mode: 'add', formula: '1' } },
      },
    ],
    skillLevels: [
      { name: 'Level 0', proficient: false, rank: 0 },
      { name: 'Level 1', proficient: true, rank: 0 },
    ],
  })
  expect(pack).not.toHaveProperty('unknown')
})

test('derived stats are calculated after those they read', () => {
  const { derivedOrder } = compiled({
    derived: [
      named('c', { formula: 'b + a' }),
      named('b', { formula: 'a + str' }),
      named('a', { formula: 'str' }),
    ],
  })
  expect(derivedOrder).toEqual(['a', 'b', 'c'])
})

test('roll templates and modes read their dice in any case', () => {
  const { rollTemplates, rollModes } = compiled({
    rollTemplates: [named('pool', { formula: '{attributeMod}D6 + str', appliesTo: 'skills' })],
    rollModes: [named('luck', { swap: { '1D20': '2d20KH1' } })],
  })
  expect(rollTemplates).toMatchObject([
    { placeholders: ['attributeMod'], variables: ['str'], appliesTo: 'skills' },
  ])
  expect(rollModes).toMatchObject([{ swap: { '1d20': '2d20kh1' } }])
})
