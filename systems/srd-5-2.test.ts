import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { applyRest } from '../engine/index.ts'
import { parseWithLocations } from '../engine/json-loc.ts'
import { MAX_WORK } from '../engine/pack/budget.ts'
import { compile } from '../engine/pack/compile.ts'
import { createReporter } from '../engine/pack/problems.ts'
import { record } from '../ground/input/read.ts'
import { denominationsOf, priceOf } from '../protocol/purse.ts'
import { outOfDate } from '../tools/srd/build.ts'
import { type ClassFact, readFacts } from '../tools/srd/facts.ts'
import { type Hero, hero, loaded, srdPack } from '../tools/srd/test-hero.ts'

const facts = readFacts()
const ABILITIES = ['str', 'dex', 'con', 'int', 'wis', 'cha'] as const

test('the built files hold what the facts give now', () => {
  expect(outOfDate()).toEqual([])
})

test('the pack loads without an error or a warning', () => {
  expect(loaded).toMatchObject({ ok: true, problems: [] })
})

test('the pack needs no more than a tenth of the work that one may ask for', () => {
  const file = new URL('./srd-5-2.system.json', import.meta.url)
  const { value, loc } = parseWithLocations(readFileSync(file, 'utf8'))
  let steps = 0
  const spend = (more: number) => {
    steps += more
    return true
  }
  compile(record(value), { ...createReporter(loc, 'srd'), spend }, 'srd')
  expect(steps).toBeGreaterThan(0)
  expect(steps * 10).toBeLessThan(MAX_WORK)
})

/** "Clothes, Traveler's" are there as "Traveler's Clothes", and "Amulet (worn" as "Amulet (Holy Symbol, worn". */
const wordsOf = (name: string) =>
  name
    .replace(/\w+ (?:Focus|Symbol), /, '')
    .split(/,? /)
    .sort()
    .join(' ')

test('everything in the reference document can be picked', () => {
  const { catalogs } = srdPack()
  const missing = Object.entries({
    classes: facts.classes,
    subclasses: facts.subclasses,
    species: facts.species,
    backgrounds: facts.backgrounds,
    feats: facts.feats,
    classOptions: facts.classOptions,
    spells: facts.spells,
    weapons: facts.weapons,
    conditions: facts.conditions,
    languages: facts.languages,
    gear: [
      ...facts.armor,
      ...facts.weapons,
      ...facts.gear.filter((of) => !of.variants),
      ...facts.magicItems.filter((of) => !of.variants),
    ],
  }).flatMap(([catalog, records]) => {
    const names = (catalogs[catalog] ?? []).flatMap(({ name }) => {
      const whole = String(name)
      return [whole, whole.replace(/ \(.*/, '')].map(wordsOf)
    })
    return records
      .filter((of) => !names.includes(wordsOf(of.name)))
      .map((of) => `${catalog}: ${of.name}`)
  })
  expect(missing).toEqual([])
})

test('whatever a card tells people to put on somebody is there to put on', () => {
  const { catalogs } = srdPack()
  const known = [...(catalogs.conditions ?? []), ...(catalogs.effects ?? [])].map(
    ({ name }) => name,
  )
  const told = Object.values(catalogs)
    .flat()
    .flatMap(({ description }) => [
      ...String(description).matchAll(/Put ([A-Z][^:.]*?) on (?:yourself|them|it|whoever)/gi),
    ])
    .flatMap(([, names = '']) => (known.includes(names) ? names : names.split(' or ')))
  expect(told.length).toBeGreaterThan(20)
  expect(told.filter((name) => !known.includes(name))).toEqual([])
})

test('a shop sells every weapon into the list that attacks with it, at the price of the book', () => {
  const coins = denominationsOf(srdPack())
  const prices = facts.weapons.map((of) => {
    const entry = srdPack().catalogs.weapons?.find(({ name }) => name === of.name)
    return [of.key, priceOf(entry?.cost, coins)]
  })
  const inCopper: Record<string, number> = { cp: 1, sp: 10, gp: 100 }
  expect(prices).toEqual(
    facts.weapons.map(({ key, cost }) => [key, cost.amount * (inCopper[cost.unit] ?? 0)]),
  )
})

// What the class table says of a level, with Constitution 14 and no gear.
function told(of: ClassFact, level: number) {
  const row = of.levels[level - 1]
  const subclass = facts.subclasses.find((known) => known.class === of.key)
  const classFeatures = of.levels
    .slice(0, level)
    .flatMap((known) => known.features)
    .filter((name) => name !== 'Subclass feature')
  const subclassFeatures = subclass?.features.filter((known) => known.level <= level) ?? []
  // Primal Champion makes the Constitution of a barbarian 18.
  const con = of.key === 'barbarian' && level === 20 ? 4 : 2
  return {
    prof: row?.proficiencyBonus,
    hp: of.hitDie + con + (level - 1) * (of.hitDie / 2 + 1 + con),
    hitDice: level,
    slots: (row?.spellSlots ?? []).filter((slots) => slots > 0),
    pact: [row?.pactSlots ?? 0, row?.pactSlotLevel ?? 0],
    cantrips: row?.cantrips ?? 0,
    prepared: row?.preparedSpells ?? 0,
    features: classFeatures.length + subclassFeatures.length,
  }
}

test.each(
  facts.classes.flatMap((of) => [1, 5, 11, 20].map((level) => [of.name, level, of] as const)),
)('a %s of level %i has the figures of the class table', (_name, level, of) => {
  const subclass = facts.subclasses.find((known) => known.class === of.key)?.name ?? ''
  const { sheet } = hero({ class: of.key, level, subclass })
  const max = (key: string) => sheet.resources.find((pool) => pool.key === key)?.max ?? 0
  expect(sheet.problems).toEqual([])
  expect({
    prof: sheet.values.prof,
    hp: max('hp'),
    hitDice: max('hitDice'),
    slots: [1, 2, 3, 4, 5, 6, 7, 8, 9].map((slot) => max(`slots${slot}`)).filter(Boolean),
    pact: [max('pactSlots'), sheet.values.pactLevel],
    cantrips: sheet.values.cantripsMax,
    prepared: sheet.values.preparedMax,
    // A feature with two pools has a line for each.
    features: sheet.features
      .find((set) => set.key === 'class')
      ?.items.filter(({ name }) => !name.includes(': ')).length,
  }).toEqual(told(of, level))
})

// Disciplined Survivor, Slippery Mind and Aura of Protection are the only features that add to saves.
test.each(facts.classes.map((of) => [of.name, of] as const))(
  'a %s is good at the saves of the class',
  (_name, of) => {
    const { sheet } = hero({ class: of.key, level: 5 })
    const good = ABILITIES.filter(
      (key) => Number(sheet.values[`${key}Save`]) === Number(sheet.values[`${key}Mod`]) + 3,
    )
    expect(good).toEqual(ABILITIES.filter((key) => of.saves.includes(key)))
  },
)

test('features that make every save better reach all six', () => {
  const saves = (of: Hero) => {
    const { values } = hero(of).sheet
    return ABILITIES.map((key) => Number(values[`${key}Save`]) - Number(values[`${key}Mod`]))
  }
  expect(saves({ class: 'monk', level: 14 })).toEqual([5, 5, 5, 5, 5, 5])
  expect(saves({ class: 'rogue', level: 15 })).toEqual([0, 5, 0, 5, 5, 5])
  expect(saves({ class: 'paladin', level: 6, scores: { cha: 16 } })).toEqual([3, 3, 3, 3, 6, 6])
})

test.each([
  ['fighter', 'short', { secondWinds: 1, actionSurges: 1, hp: 5 }],
  ['fighter', 'long', { secondWinds: 3, actionSurges: 1, hp: 44, hitDice: 5 }],
  ['warlock', 'short', { pactSlots: 2, magicalCunning: 0 }],
  ['wizard', 'short', { slots1: 0, arcaneRecovery: 0 }],
  ['wizard', 'long', { slots1: 4, slots3: 2, arcaneRecovery: 1 }],
] as const)('a %s gets back from a %s rest what the class says', (of, rest, expected) => {
  const spent = ['secondWinds', 'actionSurges', 'hitDice', 'pactSlots', 'magicalCunning']
  const { character } = hero({
    class: of,
    level: 5,
    resources: {
      ...Object.fromEntries(
        [...spent, 'slots1', 'slots3', 'arcaneRecovery'].map((key) => [key, 0]),
      ),
      hp: 5,
    },
  })
  const rested = applyRest(srdPack(), character, rest).character.resources
  expect(Object.fromEntries(Object.keys(expected).map((key) => [key, rested[key]?.value]))).toEqual(
    expected,
  )
})

test('cantrips of a species and a background count beside those of the class', () => {
  const cantrips = ['fireBolt', 'light', 'mageHand', 'mending', 'message', 'shockingGrasp']
  const spells = [...cantrips.map((ref) => ({ ref })), { ref: 'thaumaturgy', state: 'Always' }]
  const { values } = hero({
    class: 'wizard',
    species: 'elf',
    lineage: 'elfHighElf',
    background: 'sage',
    lists: { spells },
  }).sheet
  expect([values.cantrips, values.cantripsMax]).toEqual([6, 3 + 1 + 2])
})

test('each level asks for the choices it brings', () => {
  const asked = (of: Hero) => hero(of).sheet.leveling?.choices.map((choice) => choice.name)
  expect(asked({ class: 'cleric', level: 2 })).toEqual(['Subclass'])
  expect(asked({ class: 'cleric', level: 3, subclass: 'Life Domain' })).toEqual(['Feat'])
  expect(asked({ class: 'rogue', level: 9, subclass: 'Thief' })).toEqual(['Feat'])
  expect(asked({ class: 'cleric', level: 9, subclass: 'Life Domain' })).toEqual([])
  expect(asked({ class: 'bard', level: 18, subclass: 'College of Lore' })).toEqual(['Epic Boon'])
  expect(asked({ class: 'warlock', level: 1 })).toEqual(['Invocation', 'Another invocation'])
})

test.each([
  ['fighter', 3, true],
  ['fighter', 18, true],
  ['cleric', 3, false],
  ['cleric', 18, false],
])('a %s who reaches the level after %i may take a Fighting Style: %s', (of, level, may) => {
  const { leveling } = hero({ class: of, level, subclass: 'Any' }).sheet
  const feats = leveling?.choices.find(({ name }) => ['Feat', 'Epic Boon'].includes(name))
  expect(feats?.options.includes('twoWeaponFighting')).toBe(may)
})

// What is counted beyond the columns of the class tables, with Wisdom 12 and Charisma 16.
test.each<[string, number, Record<string, number>]>([
  ['barbarian', 15, { persistentRage: 1, intimidatingPresence: 1 }],
  ['druid', 20, { wildResurgence: 1, natureMagician: 1, circleSpell: 1, naturalRecovery: 1 }],
  ['monk', 6, { wholenessOfBody: 1 }],
  ['paladin', 20, { holyNimbus: 1 }],
  ['sorcerer', 18, { sorcerousRestoration: 1, dragonWings: 1, dragonCompanion: 1 }],
  ['warlock', 14, { darkOnesLuck: 3, hurlThroughHell: 1 }],
])('a %s of level %i counts %j', (of, level, expected) => {
  const { resources } = hero({ class: of, level, scores: { cha: 16 } }).sheet
  const pools = Object.fromEntries(resources.map(({ key, max }) => [key, max]))
  expect(pools).toMatchObject(expected)
})

test.each<[string, Partial<Hero>, Record<string, number>]>([
  ['an acolyte', { background: 'acolyte' }, { initiateSpells: 1 }],
  [
    'a sage with the feat',
    { background: 'sage', lists: { feats: [{ ref: 'magicInitiate' }] } },
    { initiateSpells: 2 },
  ],
  ['a soldier', {}, { initiateSpells: 0 }],
  ['a forest gnome', { species: 'gnome', lineage: 'gnomeForestGnome' }, { ancestryUses: 2 }],
  ['a rock gnome', { species: 'gnome', lineage: 'gnomeRockGnome' }, { ancestryUses: 0 }],
])('%s has the free spells that are theirs', (_who, of, expected) => {
  const { resources } = hero({ class: 'fighter', ...of }).sheet
  expect(Object.fromEntries(resources.map(({ key, max }) => [key, max]))).toMatchObject(expected)
})

test('every class can choose its skills with every background', () => {
  const { classes = [], backgrounds = [], ...catalogs } = srdPack().catalogs
  const skills = srdPack().skills.map((skill) => skill.key)
  const listOf = (value: unknown) => (Array.isArray(value) ? value.map(String) : [])
  for (const of of classes) {
    expect(skills).toEqual(expect.arrayContaining(listOf(of.skills)))
    for (const background of backgrounds) {
      const given = listOf(background.skills)
      const open = listOf(of.skills).filter((key) => !given.includes(key))
      expect(open.length).toBeGreaterThanOrEqual(Number(of.skillCount))
    }
  }
  expect(catalogs.lineages?.map((of) => of.defaults)).not.toContain(undefined)
})
