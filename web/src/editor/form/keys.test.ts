import { expect, test } from 'vitest'
import { keyFromName, renameKey, takenKeys } from './keys.ts'

test.each([
  ['Hit points', 'hitPoints'],
  ['Might Modifier', 'mightModifier'],
  ['Épée à deux mains', 'epeeADeuxMains'],
  ['3 wishes', 'wishes'],
  ['  x-ray!', 'xRay'],
  ['HP', 'hP'],
  ['42', 'thing'],
  ['…', 'thing'],
  ['Ability', 'ability3'],
])('%s gets the key %s', (name, key) => {
  expect(keyFromName(name, new Set(['ability', 'ability2']))).toBe(key)
})

test('a new key reads nothing that formulas use for something else', () => {
  const taken = takenKeys({
    lists: [{ key: 'weapons' }],
    resources: [{ key: 'hp', max: 10 }, 'not an entry'],
    rollTemplates: [{ key: 'check', formula: '{attributeMod}d6 + armor.bonus' }],
    skillMod: 'attributeValue + rank',
    sheet: { tabs: [{ sections: [{ type: 'browse', filters: ['school'] }] }] },
  })
  for (const word of ['max', 'fields', 'rank', 'weapons', 'hp', 'd6', 'bonus', 'school']) {
    expect(taken, word).toContain(word)
  }
  expect(taken).not.toContain('armor')
})

test('whatever reads a key follows it to its new name, and longer names stay', () => {
  const draft = {
    derived: [{ key: 'a', formula: 'hp + hpMax + x_hp + resources.hp.max' }],
    resources: [
      { key: 'b', max: 'hp*2' },
      { key: 'c', max: 7 },
    ],
    rollTemplates: [{ key: 'd', formula: '1d20 + {hp}' }],
    skills: [
      { key: 'e', attribute: 'hp' },
      { key: 'f', attribute: 'hpMax' },
    ],
    skillMod: 'hp',
    sheet: { tabs: [{ sections: [{ type: 'statRow', name: 'hp', stats: ['hp', 'hpMax'] }] }] },
    catalogs: { feats: [{ key: 'hp' }] },
  }
  expect(renameKey(draft, 'hp', 'life')).toEqual({
    derived: [{ key: 'a', formula: 'life + hpMax + x_hp + resources.life.max' }],
    resources: [
      { key: 'b', max: 'life*2' },
      { key: 'c', max: 7 },
    ],
    rollTemplates: [{ key: 'd', formula: '1d20 + {life}' }],
    skills: [
      { key: 'e', attribute: 'life' },
      { key: 'f', attribute: 'hpMax' },
    ],
    skillMod: 'life',
    sheet: { tabs: [{ sections: [{ type: 'statRow', name: 'hp', stats: ['life', 'hpMax'] }] }] },
    catalogs: { feats: [{ key: 'hp' }] },
  })
})
