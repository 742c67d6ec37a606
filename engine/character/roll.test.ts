import { expect, test } from 'vitest'
import { emberCoast } from '../fixtures/ember-coast.ts'
import { resolveCharacter } from './resolve.ts'
import { buildRoll } from './roll.ts'

const pack = emberCoast()
const sheet = resolveCharacter(pack, {
  attributes: { str: 7, agi: 16, wit: 10 },
  skills: { stealth: { proficient: true } },
})
const roll = (template: string, context: Record<string, unknown>, mode?: string) =>
  buildRoll(pack, sheet, template, context, mode)

test.each([
  ['check', { skill: 'stealth' }, '1d20+5'],
  ['check', { skill: 'lore' }, '1d20'],
  ['check', { attribute: 'str' }, '1d20-2'],
  ['check', { skill: 'stealth', attribute: 'str' }, '1d20-2'],
  ['check', { attributeMod: 1.5 }, '1d20+2'],
  ['check', {}, '1d20'],
  ['pool', { skill: 'stealth' }, '5d6'],
  ['pool', { attribute: 'str' }, '0d6'],
  ['pool', { attributeMod: 2.5 }, '2d6'],
  ['plain', { stat: 'armor' }, '13'],
  ['plain', { value: 1e21 }, `1${'0'.repeat(21)}`],
])('template %s with %j gives %s', (template, context, notation) => {
  expect(roll(template, context)).toMatchObject({ notation })
})

test('a roll mode changes the dice it names', () => {
  expect(roll('check', { skill: 'stealth' }, 'advantage')).toEqual({
    notation: '2d20kh1+5',
    dice: ['2d20kh1'],
    modifier: 5,
    template: 'Check',
    mode: 'Advantage',
  })
})

test.each([
  ['nope', {}, undefined, 'no roll template called "nope"'],
  ['check', {}, 'luckily', 'no roll mode called "luckily"'],
  ['check', { skill: 'swim' }, undefined, 'no skill called "swim"'],
  ['check', { attribute: 'constructor' }, undefined, 'no attribute called "constructor"'],
  ['plain', { stat: 'blessed' }, undefined, 'no number on this sheet called "blessed"'],
])('template %s with %j and mode %s is refused', (template, context, mode, error) => {
  expect(roll(template, context, mode)).toEqual({ error })
})

test('what a pack without roll modes or with a failing formula answers', () => {
  const plain = emberCoast({
    rollModes: [],
    rollTemplates: [{ key: 'odd', name: 'Odd', formula: '1d20 + 1 / {rank}' }],
  })
  expect(buildRoll(plain, sheet, 'odd', {}, 'advantage')).toEqual({
    error: 'this system has no roll modes, so "advantage" can\'t be used',
  })
  expect(buildRoll(plain, sheet, 'odd', {})).toEqual({
    error: 'roll template "odd": division by zero',
  })
  expect(buildRoll(plain, sheet, 'odd', { rank: 1 })).toMatchObject({
    notation: '1d20+1',
    mode: null,
  })
})
