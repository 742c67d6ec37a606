import { expect, test } from 'vitest'
import type { Character } from '../../engine/types.ts'
import { diceShow } from '../dice/fixtures/loaded-dice.ts'
import { play } from '../encounter/fixtures/play.ts'
import { levelUp } from './level-up.ts'

function hero(level: number, more: { fields?: object; attributes?: object } = {}) {
  const at = play()
  const ann = at.sit('Ann')
  const fields = { class: 'fighter', subclass: 'Champion', level, ...more.fields }
  at.build(ann, { fields, attributes: { str: 17, con: 14, ...more.attributes } })
  const kept = (): Character => {
    const character = ann.characters[at.pack.id]
    if (!character) throw new Error('Ann has no character')
    return character
  }
  const up = (payload = {}) => levelUp(at.core, { room: at.room, by: ann, owner: ann }, payload)
  return { ...at, ann, up, kept }
}

test('a level adds its hit points to those that are left', () => {
  const { ann, up, kept, log, room, pack } = hero(4)
  const most = kept().resources.hp?.value ?? 0
  ann.characters[pack.id] = { ...kept(), resources: { ...kept().resources, hp: { value: 5 } } }
  diceShow(3)
  expect(up({ method: 'roll' })).toEqual({ ok: true, level: 5, gain: 5, die: 3 })
  expect(kept().resources.hp).toEqual({ value: 10 })
  expect(kept().fields.level).toBe(5)
  expect(kept().lists.levels).toEqual([{ gained: 5, rolled: 3, method: 'Rolled' }])
  expect(room.log[0]).toMatchObject({ label: 'Level 5 hit points', formula: '1d10', total: 3 })
  expect(log()[1]).toBe(
    'Ann the Bold reached level 5 (+5 Hit Points, +1 Hit Dice). Hit points: rolled 3 on a d10 + 2 = 5.',
  )
  expect(most).toBeGreaterThan(5)
})

test('even a poor roll of a sickly character gives the least a level must', () => {
  const { up, kept } = hero(4, { attributes: { con: 6 } })
  diceShow(1)
  expect(up({ method: 'roll' })).toMatchObject({ gain: 1, die: 1 })
  expect(kept().lists.levels).toMatchObject([{ rolled: 3 }])
})

test('a level that is reached twice keeps its newest hit points', () => {
  const { ann, up, kept, pack } = hero(4)
  up()
  ann.characters[pack.id] = { ...kept(), fields: { ...kept().fields, level: 4 } }
  diceShow(9)
  up({ method: 'roll' })
  expect(kept().lists.levels).toMatchObject([{ gained: 5, rolled: 9 }])
})

test('nothing is rolled for a level that can’t be reached yet', () => {
  const oldest = hero(20)
  expect(oldest.up({ method: 'roll' })).toEqual({ error: 'Ann the Bold is already level 20.' })
  const undecided = hero(2, { fields: { subclass: '' } })
  expect(undecided.up({ method: 'roll' })).toEqual({
    error: "Choose Ann the Bold's subclass first.",
  })
  for (const { log } of [oldest, undecided]) expect(log()).toEqual([])
})

test('what a level lets somebody choose goes onto the sheet, and into the log', () => {
  const third = hero(2, { fields: { subclass: '' } })
  expect(third.up({ choices: { subclass: { name: '  ' } } })).toEqual({
    error: 'Pick a subclass from the list or type your own.',
  })
  expect(third.up({ choices: { subclass: { name: ' Storm Guard ' } } })).toMatchObject({ level: 3 })
  expect(third.kept().fields.subclass).toBe('Storm Guard')
  expect(third.log().at(-1)).toMatch(/ = 8\. Subclass: Storm Guard\.$/)

  const fourth = hero(3)
  const feat = (increases: unknown) =>
    fourth.up({ choices: { feat: { ref: 'abilityScoreImprovement', increases } } })
  const toOne = 'Ability Score Improvement: +2 to one score, or +1 to 2 different scores.'
  expect(feat({ str: 1 })).toEqual({ error: toOne })
  expect(feat({ str: 1.5, con: 0.5 })).toEqual({
    error: "Ability Score Improvement can't raise that.",
  })
  expect(feat({ luck: 2 })).toEqual({ error: "Ability Score Improvement can't raise that." })
  expect(feat({ str: 1, con: 1 })).toMatchObject({ level: 4 })
  expect(fourth.kept().attributes).toMatchObject({ str: 18, con: 15 })
  expect(fourth.kept().lists.feats).toEqual([{ ref: 'abilityScoreImprovement', source: 'Level 4' }])
  expect(fourth.log().at(-1)).toMatch(
    /Feat: Ability Score Improvement \(Strength \+1, Constitution \+1\)\.$/,
  )

  const strong = hero(3, { attributes: { str: 19 } })
  const choices = { feat: { ref: 'abilityScoreImprovement', increases: { str: 2 } } }
  expect(strong.up({ choices })).toEqual({
    error: "Strength can't go above 20 with Ability Score Improvement.",
  })
})

test('two choices of one level can’t take the same thing twice', () => {
  const { up, kept, log } = hero(1, { fields: { class: 'sorcerer', subclass: '' } })
  const pick = (metamagic: string, moreMetamagic: string) =>
    up({ choices: { metamagic: { ref: metamagic }, moreMetamagic: { ref: moreMetamagic } } })
  expect(pick('subtleSpell', 'subtleSpell')).toEqual({
    error: 'Subtle Spell can be taken only once.',
  })
  expect(log()).toEqual([])
  expect(pick('subtleSpell', 'distantSpell')).toMatchObject({ level: 2 })
  expect(kept().lists.options).toEqual([{ ref: 'subtleSpell' }, { ref: 'distantSpell' }])
})
