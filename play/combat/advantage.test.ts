import { expect, test } from 'vitest'
import { type Circumstances, explain, kindsOf, modeFor } from './advantage.ts'
import { compileCombat } from './rules.ts'

const ENTRIES: Record<string, unknown> = {
  poisoned: { name: 'Poisoned', affects: [{ rolls: ['attack', 'check'], mode: 'disadvantage' }] },
  paralyzed: { name: 'Paralyzed', affects: [{ on: 'against', mode: 'advantage', note: 'Still' }] },
  prone: {
    name: 'Prone',
    affects: [
      { on: 'against', when: 'melee', rolls: ['attack'], mode: 'advantage' },
      { on: 'against', when: 'ranged', rolls: ['attack'], mode: 'disadvantage' },
    ],
  },
  restrained: { name: 'Restrained', affects: [{ rolls: ['save_dex'], mode: 'disadvantage' }] },
  hidden: { affects: [{ mode: 'advantage' }, { mode: 'luck' }, null] },
  plain: { name: 'Plain' },
  invisible: {
    name: 'Invisible',
    vision: { invisible: true },
    affects: [
      { rolls: ['attack', 'init'], mode: 'advantage' },
      { on: 'against', rolls: ['attack'], mode: 'disadvantage' },
    ],
  },
  ghostly: {
    name: 'Ghostly',
    vision: { invisible: true },
    affects: [{ mode: 'advantage' }, { mode: 'disadvantage' }],
  },
}

const SITUATIONS = {
  targetUnseen: { name: 'Unseen target', mode: 'disadvantage' },
  attackerUnseen: { name: 'Never', mode: 'advantage', rolls: [] },
  rangedInMelee: { rolls: ['attack'], mode: 'disadvantage' },
}

function sentence(asked: Partial<Circumstances>): string | null {
  const look = (ref: string) => ENTRIES[ref]
  return explain(modeFor({ roll: ATTACK, situations: SITUATIONS, look, ...asked }))
}

const effects = (...refs: string[]) => refs.map((ref) => ({ ref }))
const ATTACK = { kinds: ['attack'], ranged: false }
const ARROW = { kinds: ['attack'], ranged: true }
const MANY = {
  self: effects('hidden', 'hidden', 'poisoned'),
  against: effects('paralyzed'),
}

test.each<[string, Partial<Circumstances>, string | null]>([
  ['nothing in play', {}, null],
  [
    'one reason each way',
    { self: effects('poisoned'), against: effects('paralyzed') },
    'Normal — the target is Paralyzed against Poisoned',
  ],
  ['three against one', MANY, 'Normal — hidden, hidden, the target is Paralyzed against Poisoned'],
  [
    'three against one, counted',
    { ...MANY, stacking: 'count' },
    'Advantage — hidden, hidden, the target is Paralyzed',
  ],
  [
    'a target that lies, from close by',
    { against: effects('prone') },
    'Advantage — the target is Prone',
  ],
  [
    'a target that lies, from afar',
    { roll: ARROW, against: effects('prone') },
    'Disadvantage — the target is Prone',
  ],
  [
    'a condition that only GMs know of',
    { against: [{ ref: 'paralyzed', hidden: true }], self: effects('hidden') },
    'Advantage — hidden',
  ],
  [
    'nothing but such a condition against another',
    { against: [{ ref: 'paralyzed', hidden: true }], self: effects('poisoned') },
    null,
  ],
  ['a roll without reach', { roll: { kinds: ['attack'] }, against: effects('prone') }, null],
  ['damage', { roll: { kinds: [], ranged: false }, self: effects('poisoned', 'plain') }, null],
  [
    'one save by its key',
    { roll: { kinds: ['save', 'save_dex'] }, self: effects('restrained') },
    'Disadvantage — Restrained',
  ],
  ['another save', { roll: { kinds: ['save', 'save_wis'] }, self: effects('restrained') }, null],
  ['a condition typed by hand', { self: [{}, { ref: 'nowhere' }] }, null],
  [
    'what is true on the map',
    { roll: ARROW, facts: { targetUnseen: true, attackerUnseen: true, rangedInMelee: true } },
    'Disadvantage — Unseen target, rangedInMelee',
  ],
  ['an invisible attacker', { self: effects('invisible') }, 'Advantage — Invisible'],
  [
    'an invisible attacker whom the target sees',
    {
      self: effects('invisible', 'ghostly'),
      facts: { seenThrough: { attacker: true, target: false } },
    },
    'Disadvantage — Ghostly',
  ],
  [
    'an invisible target that the attacker sees',
    {
      self: effects('invisible'),
      against: effects('invisible'),
      facts: { seenThrough: { attacker: false, target: true } },
    },
    'Advantage — Invisible',
  ],
  [
    'initiative, with somebody in sight who sees the invisible',
    {
      roll: { kinds: ['init'] },
      self: effects('invisible'),
      facts: { seenThrough: { attacker: true, target: true } },
    },
    'Advantage — Invisible',
  ],
  [
    'a situation for attacks only',
    { roll: { kinds: ['check'] }, facts: { rangedInMelee: true } },
    null,
  ],
])('%s', (_what, asked, said) => {
  expect(sentence(asked)).toBe(said)
})

test('cancelled reasons are all kept, so that a normal roll can be checked', () => {
  const look = (ref: string) => ENTRIES[ref]
  expect(modeFor({ roll: ATTACK, ...MANY, look })).toEqual({
    mode: null,
    cancelled: true,
    because: [
      { mode: 'advantage', name: 'hidden', from: 'you', note: null },
      { mode: 'advantage', name: 'hidden', from: 'you', note: null },
      { mode: 'disadvantage', name: 'Poisoned', from: 'you', note: null },
      { mode: 'advantage', name: 'Paralyzed', from: 'the target', note: 'Still' },
    ],
  })
})

test('a sheet roll is known by what it is rolled for', () => {
  const rolls = [
    { key: 'hit', attack: true },
    { key: 'damage', attack: false },
  ]
  const pack = { lists: [{ key: 'weapons', rolls }] }
  const rules = compileCombat({
    id: 'starter',
    combat: { saves: { DEX: 'save_dex' }, initiative: 'quickness' },
  })
  const stat = (key: string) => ({ kind: 'stat', key })
  expect(kindsOf({ kind: 'skill', key: 'stealth' }, pack, rules)).toEqual(['check'])
  expect(kindsOf(stat('save_dex'), pack, rules)).toEqual(['save', 'save_dex'])
  expect(kindsOf(stat('quickness'), pack, rules)).toEqual(['init'])
  expect(kindsOf(stat('strength'), pack, rules)).toEqual(['check'])
  expect(kindsOf(stat('save_dex'), pack, null)).toEqual(['check'])
  expect(kindsOf({ kind: 'list', list: 'weapons', roll: 'hit' }, pack, rules)).toEqual(['attack'])
  expect(kindsOf({ kind: 'list', list: 'weapons', roll: 'damage' }, pack, rules)).toEqual([])
  expect(kindsOf({}, pack, rules)).toEqual([])
})
