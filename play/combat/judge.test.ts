import { expect, test } from 'vitest'
import type { DiceTerm, RollResult } from '../../protocol/index.ts'
import { damageTaken, judgeAttack, multiplyDice, naturalRoll, rollSave } from './judge.ts'
import { compileCombat } from './rules.ts'

function rulesOf(combat: Record<string, unknown>) {
  const rules = compileCombat({ id: 'starter', combat })
  if (!rules) throw new Error('no rules')
  return rules
}

/** A roll whose first dice term shows these faces; a dropped one is negative. */
function shows(total: number, ...faces: number[]): RollResult {
  const rolls = faces.map((face) => ({ value: Math.abs(face), dropped: face < 0 }))
  const term: DiceTerm = { notation: 'd20', sides: 20, sign: 1, rolls, subtotal: total }
  return { formula: '', dice: [{ notation: 'modifier', flat: 0, subtotal: 0 }, term], total }
}

test.each([
  { total: 15, natural: 10, combat: {}, outcome: 'hit' },
  { total: 14, natural: 10, combat: {}, outcome: 'miss' },
  { total: 25, natural: 20, combat: {}, outcome: 'hit' },
  { total: 25, natural: 20, combat: { attackCrits: 'natural == 20' }, outcome: 'crit' },
  { total: 14, natural: 20, combat: { attackCrits: 'natural == 20' }, outcome: 'miss' },
  { total: 30, natural: 20, combat: { attackHits: 'total / nobody' }, outcome: 'miss' },
])('$total with a natural $natural against 15 under $combat is a $outcome', (attack) => {
  expect(judgeAttack(rulesOf(attack.combat), shows(attack.total, attack.natural), 15)).toEqual({
    outcome: attack.outcome,
    natural: attack.natural,
  })
})

test('the natural roll is the first kept die', () => {
  expect(naturalRoll(shows(17, -4, 17))).toBe(17)
  expect(naturalRoll({ formula: '5', dice: [], total: 5 })).toBeNull()
  expect(naturalRoll({ error: 'empty formula' })).toBeNull()
})

test.each([
  [3, 5, 8],
  [-2, 0, 3],
  [2.7, 4, 7],
  [-0.5, 1, 4],
])('a save with a bonus of %d totals from %d to %d on two to five', (bonus, least, most) => {
  const rules = rulesOf({ saveDie: '1d4+1', saveSucceeds: 'total >= dc && natural == total - dc' })
  const totals = Array.from({ length: 200 }, () => rollSave(rules, bonus, 0).total)
  expect([Math.min(...totals), Math.max(...totals)]).toEqual([least, most])
})

test('a save succeeds when the rules say so, and a broken die counts as nothing', () => {
  expect(rollSave(rulesOf({ saveDie: '10' }), 2, 12)).toEqual({ total: 12, success: true })
  expect(rollSave(rulesOf({ saveDie: '10' }), 2, 13)).toEqual({ total: 12, success: false })
  expect(rollSave(rulesOf({ saveDie: 'd%' }), 5, 1)).toEqual({ total: 0, success: false })
})

const FIRE = { saved: false, half: false, type: 'Fire' }

test.each([
  [
    9,
    { ...FIRE, saved: true, half: true, resistances: ['fire'] },
    2,
    ['halved by the save', 'resists fire'],
  ],
  [9, { ...FIRE, saved: true }, 0, ['avoided by the save']],
  [9, { ...FIRE, immunities: ['FIRE'], resistances: ['Fire'] }, 0, ['immune to fire']],
  [
    9,
    { ...FIRE, resistances: ['Fire'], vulnerabilities: ['Fire'] },
    8,
    ['resists fire', 'vulnerable to fire'],
  ],
  [9, { ...FIRE, type: '', resistances: [''] }, 9, []],
  [7.9, { ...FIRE, type: null }, 7, []],
  [-3, FIRE, 0, []],
])('%d damage against %o lands as %d', (amount, blow, damage, notes) => {
  const rules = rulesOf({
    damageOnSave: 'half ? floor(damage / 2) : 0',
    resisted: 'floor(damage / 2)',
    vulnerable: 'damage * 2',
  })
  expect(damageTaken(rules, amount, blow)).toEqual({ damage, notes })
})

test.each([
  ['1d8+3d6+3', 2, '2d8+6d6+3'],
  ['2d20kh1-D4', 2, '4d20kh1-2d4'],
  ['d8+3d6', 1, 'd8+3d6'],
  ['1d8+3d6', 1.5, '1d8+4d6'],
])('%s times %d is %s', (notation, times, multiplied) => {
  expect(multiplyDice(notation, times)).toBe(multiplied)
})

test('dice that are only digits hold nobody up', () => {
  const digits = '0'.repeat(200_000)
  expect(multiplyDice(digits, 2)).toBe(digits)
})
