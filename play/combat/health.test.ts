import { expect, test } from 'vitest'
import { healthBand, healthScale, reachOf } from './health.ts'
import { compileCombat } from './rules.ts'

const WORDS = [
  { when: 'hp <= 0', name: 'Dead', color: '#000000' },
  { when: 'hp * 4 <= maxHp', name: 'Heavily Wounded', color: '#000001' },
  { when: 'hp * 2 <= maxHp', name: 'Injured', color: '#000002' },
  { when: 'hp < maxHp', name: 'Wounded', color: '#000003' },
  { name: 'Healthy', color: '#000004' },
]

function rulesOf(combat: Record<string, unknown>) {
  return compileCombat({ id: 'starter', combat })
}

function scaleOf(health: unknown, max: number) {
  const scale = healthScale(rulesOf({ health }), max, null) ?? []
  return scale.map((step) => [step.from, step.upTo, step.name])
}

test('the scale names every hit point from nothing to the maximum', () => {
  expect(scaleOf(WORDS, 10)).toEqual([
    [0, 0, 'Dead'],
    [1, 2, 'Heavily Wounded'],
    [3, 5, 'Injured'],
    [6, 9, 'Wounded'],
    [10, 10, 'Healthy'],
  ])
})

test.each([3_000_000_000, 1e300])('a maximum of %d is answered at once and as exactly', (max) => {
  const before = process.cpuUsage()
  const scale = scaleOf([{ when: 'hp == 7', name: 'Lucky', color: '#777777' }, ...WORDS], max)
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(200)
  expect(scale.map(([, , name]) => name).slice(0, 4)).toEqual([
    'Dead',
    'Heavily Wounded',
    'Lucky',
    'Heavily Wounded',
  ])
  for (const [index, [from]] of scale.entries()) {
    expect(from).toBe(index === 0 ? 0 : Number(scale[index - 1]?.[1]) + 1)
  }
  if (max < Number.MAX_SAFE_INTEGER) {
    expect(scale.slice(4)).toEqual([
      [max / 4 + 1, max / 2, 'Injured'],
      [max / 2 + 1, max - 1, 'Wounded'],
      [max, max, 'Healthy'],
    ])
  }
})

test('bands that never come to rest do not keep the table waiting', () => {
  const restless = Array.from({ length: 11 }, (_, rest) => ({
    when: `hp % 11 == ${rest} && hp % 1000 != 0`,
    name: String(rest),
  }))
  const before = process.cpuUsage()
  expect(scaleOf(restless, 1e12).at(-1)?.[1]).toBe(1e12)
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(1000)
})

test('a reloaded game system never serves a scale of its old words', () => {
  const old = rulesOf({ health: WORDS })
  const first = healthScale(old, 10, 'starter')
  expect(healthScale(old, 10, 'starter')).toBe(first)
  expect(healthScale(rulesOf({}), 10, 'starter')?.map((step) => step.name)).toEqual([
    'Down',
    'Hurt',
    'Unhurt',
  ])
})

test('without words of its own a game speaks of down, bloodied, hurt and unhurt', () => {
  const bloodied = rulesOf({ bloodied: 'hp * 2 <= maxHp', health: [] })
  const words = [0, 5, 9, 10].map((hp) => healthBand(bloodied, hp, 10).name)
  expect(words).toEqual(['Down', 'Bloodied', 'Hurt', 'Unhurt'])
  expect([0, 5, 10].map((hp) => healthBand(null, hp, 10).name)).toEqual(['Down', 'Hurt', 'Unhurt'])
  expect(healthScale(null, 10, null)).toBeNull()
  expect(healthScale(bloodied, 0, null)).toBeNull()
})

test.each([
  ['size <= 1 ? 5 : size * 5', 3, undefined, 15],
  ['size <= 1 ? 5 : size * 5', 0, undefined, 5],
  ['size <= 1 ? 5 : size * 5', 'huge', undefined, 5],
  ['reach ? reach : size * 5', 3, undefined, 15],
  ['reach ? reach : size * 5', 3, 10, 10],
  ['size - 2', 1, undefined, null],
  [undefined, 1, 10, null],
])('reach %s for size %s and a stat block of %s is %s', (reach, size, own, feet) => {
  expect(reachOf(rulesOf({ reach }), size, own)).toBe(feet)
})
