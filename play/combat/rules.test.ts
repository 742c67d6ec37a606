import { afterEach, expect, test, vi } from 'vitest'
import { judgeAttack } from './judge.ts'
import { compileCombat } from './rules.ts'

afterEach(() => vi.restoreAllMocks())

test('a formula that does not read is named in the log and gives way to its default', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const rules = compileCombat({ id: 'starter', combat: { attackHits: 'total >=', reach: {} } })
  expect(warn.mock.calls[0]?.[0]).toMatch(
    /^ {2}starter: combat formula "total >=" doesn't read: \S/,
  )
  if (!rules) throw new Error('no rules')
  const hits = judgeAttack(rules, { formula: '12', dice: [], total: 12 }, 12)
  expect(hits).toEqual({ outcome: 'hit', natural: null })
  expect(rules.reach).toEqual({ type: 'number', value: 5 })
})

test('a block without keys plays by the defaults, and no block means no rules', () => {
  expect(compileCombat({ id: 'starter', combat: null })).toBeNull()
  expect(compileCombat({ id: 'starter', combat: {} })).toMatchObject({
    critDiceMultiplier: 1,
    reaction: null,
    reach: null,
    health: null,
    armorClass: 'ac',
    initiative: 'init',
    hitPoints: 'hp',
    saves: {},
    initiativeDie: '1d20',
    saveDie: '1d20',
    conditions: null,
    effects: null,
    resistanceSources: { fields: [], tags: [] },
  })
})

test('values of the wrong kind or size are held to what the rules can use', () => {
  const rules = compileCombat({
    id: 'starter',
    combat: {
      critDiceMultiplier: 9,
      reaction: { per: 'week' },
      health: [
        { name: 'A word of more than twenty-four letters', color: 'red' },
        'no band',
        ...Array.from({ length: 13 }, () => ({ when: 'hp <= 0', name: 'Down', color: '#A0b1C2' })),
      ],
      saves: { constructor: 'save_con' },
      resistances: { fields: [{ field: 'species', prop: 'resists' }, null], tags: 'none' },
    },
  })
  expect(rules).toMatchObject({
    critDiceMultiplier: 4,
    reaction: { name: 'Reaction', per: 'turn' },
    saves: { constructor: 'save_con' },
    resistanceSources: { fields: [{ field: 'species', prop: 'resists' }], tags: [] },
  })
  expect(rules?.health).toHaveLength(11)
  expect(rules?.health?.slice(0, 2)).toMatchObject([
    { name: 'A word of more than twen', color: '#958daa' },
    { name: 'Down', color: '#A0b1C2' },
  ])
})
