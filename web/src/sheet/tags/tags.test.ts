import { expect, test } from 'vitest'
import type { SheetTag } from '../../../../engine/types.ts'
import type { PackFile, PackListFile } from '../pack-file.ts'
import { newestTag, storedTags, switchDice, switchTag } from './stored-tags.ts'
import { tagChoiceText, tagEffectText } from './tag-text.ts'

const plain: SheetTag = {
  ref: null,
  name: 'Tag',
  group: 'Custom',
  description: '',
  note: '',
  dice: '',
  damageType: '',
  diceWhen: '',
  attack: 0,
  damage: 0,
  bonusTarget: '',
  bonusAmount: 0,
  on: true,
  diceOn: false,
  set: null,
}
const weapons: PackListFile = {
  key: 'weapons',
  columns: [
    { key: 'finesse', name: 'Finesse' },
    { key: 'reach', name: 'Reach' },
  ],
}

test.each([
  [{ dice: '2d6', damageType: 'Fire', attack: 1, damage: -1 }, '+2d6 fire · +1 to hit · -1 damage'],
  [{ dice: '1d4' }, '+1d4'],
  [{ bonusTarget: 'Armor Class', bonusAmount: 1 }, '+1 Armor Class'],
  [{ set: { finesse: true, reach: 10, unknown: 1 } }, 'Finesse · 10 reach'],
  [{ bonusTarget: 'Armor Class' }, ''],
])('a tag with %j reads %j', (tag, text) => {
  expect(tagEffectText({ ...plain, ...tag }, weapons)).toBe(text)
})

test('a tag is offered with its dice, or with what it adds to hit', () => {
  const choices = [
    { key: 'plus', name: '+1', attack: 1 },
    { key: 'cursed', name: 'Cursed', attack: -1 },
    { key: 'flaming', name: 'Flaming', dice: '2d6', attack: 1 },
    { key: 'push' },
  ]
  expect(choices.map(tagChoiceText)).toEqual(['+1 (+1)', 'Cursed (-1)', 'Flaming (+2d6)', 'push'])
})

test('the first change to the tags that a thing came with loses nothing of them', () => {
  const pack: PackFile = {
    id: 'small',
    name: 'Small',
    catalogs: { tags: [{ key: 'thrown', name: 'Thrown', description: 'Flies.' }] },
  }
  const thrown = { ...plain, ref: 'thrown', name: 'Thrown', description: 'Flies.', note: '20 ft' }
  const keen = { ...plain, name: 'Keen', attack: 1, on: false }
  expect(storedTags(pack, 'tags', { ref: 'spear' }, [thrown, keen])).toEqual([
    { ref: 'thrown', note: '20 ft' },
    { name: 'Keen', attack: 1, on: false },
  ])
  expect(storedTags(pack, 'tags', { tags: [] }, [thrown])).toEqual([])
})

test('a tag that is switched off and on again is stored as before', () => {
  const tag = { ref: 'thrown' }
  const off = switchTag(tag, false)
  expect(off).toEqual({ ref: 'thrown', on: false })
  expect(newestTag(plain, off).on).toBe(false)
  expect(newestTag({ ...plain, on: false }, switchTag(off, true)).on).toBe(true)
  expect(switchTag(switchTag(tag, false), true)).toEqual(tag)
  expect(switchDice(switchDice(tag, true), false)).toEqual(tag)
})
