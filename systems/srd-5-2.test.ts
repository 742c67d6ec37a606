import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { applyRest, buildListRoll, buildRoll, resolveCharacter } from '../engine/index.ts'
import { parseWithLocations } from '../engine/json-loc.ts'
import { MAX_WORK } from '../engine/pack/budget.ts'
import { compile } from '../engine/pack/compile.ts'
import { createReporter } from '../engine/pack/problems.ts'
import { record } from '../ground/input/read.ts'
import { modeFor } from '../play/combat/advantage.ts'
import { damageTaken, multiplyDice } from '../play/combat/judge.ts'
import { compileCombat } from '../play/combat/rules.ts'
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
    const names = (catalogs[catalog] ?? []).map((entry) => String(entry.name))
    return records
      .filter((of) => !names.some((name) => name === of.name || name.startsWith(`${of.name} (`)))
      .map((of) => `${catalog}: ${of.name}`)
  })
  expect(missing).toEqual([])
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

test.each<[string, Hero, number]>([
  ['chain mail and shield', wearing('chainMail', 'shield'), 18],
  ['a breastplate, which lets +2 Dexterity count', wearing('breastplate'), 16],
  ['leather', wearing('leatherArmor'), 14],
  ['magic armor over the armor it is made of', wearing('chainMail', 'magicArmor2'), 18],
  ['a ring that is worn but not attuned', wearing('magicRingOfProtection'), 13],
  ['a barbarian without armor', { class: 'barbarian', scores: { dex: 16 } }, 15],
  ['a monk without armor', { class: 'monk', scores: { dex: 16, wis: 16 } }, 16],
  [
    'Mage Armor',
    { class: 'wizard', scores: { dex: 16 }, lists: { magic: [{ ref: 'mageArmor' }] } },
    16,
  ],
])('Armor Class with %s', (_what, of, ac) => {
  expect(hero(of).sheet.values.ac).toBe(ac)
})

function wearing(...refs: string[]): Hero {
  const gear = refs.map((ref) => ({ ref, state: 'Equipped' }))
  return { class: 'fighter', scores: { dex: 16 }, lists: { gear } }
}

const under = (...refs: string[]) => ({ magic: refs.map((ref) => ({ ref })) })
const gear = (ref: string, state: string) => ({ gear: [{ ref, state }] })
const armed = (ref: string) => ({ weapons: [{ ref }] })
const WIZARD_9: Hero = { class: 'wizard', level: 9 }
const BERSERKER: Hero = { class: 'barbarian', level: 9 }

// Dexterity is 14 throughout. `blow` is the damage of the first weapon with Frenzy and Brutal Strike on.
test.each<[string, Hero, Hero['lists'], Record<string, unknown>]>([
  [
    'a sorcerer with dragon scales under Mage Armor',
    { class: 'sorcerer', scores: { cha: 18 } },
    under('mageArmor', 'draconicResilience'),
    { ac: 16 },
  ],
  [
    'a monk under Mage Armor',
    { class: 'monk', scores: { wis: 16 } },
    under('mageArmor'),
    { ac: 15 },
  ],
  [
    'a barbarian under Mage Armor',
    { class: 'barbarian', scores: { con: 16 } },
    under('mageArmor'),
    { ac: 15 },
  ],
  [
    'a barbarian tougher than Mage Armor',
    { class: 'barbarian', scores: { con: 20 } },
    under('mageArmor'),
    { ac: 17 },
  ],
  [
    'a shield not attuned',
    { class: 'fighter' },
    gear('magicAnimatedShield', 'Equipped'),
    { ac: 14 },
  ],
  ['a shield attuned', { class: 'fighter' }, gear('magicAnimatedShield', 'Attuned'), { ac: 14 }],
  [
    'a +2 shield carried',
    { class: 'fighter' },
    gear('magicShieldOfTheCavalier', 'Carried'),
    { ac: 12 },
  ],
  [
    'a +2 shield not attuned',
    { class: 'fighter' },
    gear('magicShieldOfTheCavalier', 'Equipped'),
    { ac: 14 },
  ],
  [
    'a +2 shield attuned',
    { class: 'fighter' },
    gear('magicShieldOfTheCavalier', 'Attuned'),
    { ac: 16 },
  ],
  ['somebody slowed', { class: 'fighter' }, under('slow'), { ac: 10, dexSave: 0, conSave: 4 }],
  ['half cover', { class: 'fighter' }, under('halfCover'), { ac: 14, dexSave: 4, conSave: 4 }],
  ['more cover', { class: 'fighter' }, under('moreCover'), { ac: 17, dexSave: 7, conSave: 4 }],
  ['a wizard without magic items', WIZARD_9, {}, { spellAttack: 4, spellDc: 12, ac: 12 }],
  [
    'a wizard with a Staff of Power',
    WIZARD_9,
    gear('magicStaffOfPower', 'Attuned'),
    { spellAttack: 6, spellDc: 12, ac: 14 },
  ],
  [
    'a wizard in a Robe of the Archmagi',
    WIZARD_9,
    gear('magicRobeOfTheArchmagi', 'Attuned'),
    { spellAttack: 6, spellDc: 14, ac: 17 },
  ],
  ['a berserker with a greataxe', BERSERKER, armed('greataxe'), { blow: '1d12+3d6+1d10+3' }],
  ['a berserker with a longbow', BERSERKER, armed('longbow'), { blow: '1d8+2' }],
])('the figures of %s', (_what, of, lists, expected) => {
  const { sheet } = hero(lists ? { ...of, lists } : of)
  const riders = ['frenzy', 'brutalStrike']
  const blow = buildListRoll(srdPack(), sheet, 'weapons', 0, 'damage', undefined, riders)
  const figures = { ...sheet.values, blow: 'notation' in blow && blow.notation }
  expect(figures).toMatchObject(expected)
})

const ROGUE: Hero = {
  class: 'rogue',
  level: 5,
  scores: { str: 10, dex: 18 },
  lists: {
    weapons: [
      { ref: 'shortsword' },
      { ref: 'maul' },
      { ref: 'shortbow', tags: [{ ref: 'magic1' }] },
    ],
  },
}
const FIGHTER: Hero = {
  class: 'fighter',
  level: 5,
  lists: {
    weapons: [{ ref: 'longsword' }, { ref: 'greatsword', tags: [{ ref: 'flameTongue' }] }],
    gear: [{ ref: 'potionOfHealing', quantity: 2 }, { ref: 'acid' }],
    powers: [{ ref: 'secondWind' }],
  },
}
const WIZARD: Hero = {
  class: 'wizard',
  level: 11,
  scores: { int: 20 },
  lists: { spells: ['fireball', 'fireBolt', 'magicMissile', 'holdPerson'].map((ref) => ({ ref })) },
}
const CLERIC: Hero = {
  class: 'cleric',
  level: 7,
  scores: { wis: 18 },
  lists: { spells: [{ ref: 'cureWounds' }], powers: [{ ref: 'divineSpark' }] },
}

type Extras = { mode?: string; riders?: string[]; castLevel?: number }

test.each<[string, Hero, [string, number, string], Extras, Record<string, unknown>]>([
  ['a finesse weapon', ROGUE, ['weapons', 0, 'attack'], {}, { notation: '1d20+7' }],
  [
    'a sneak attack',
    ROGUE,
    ['weapons', 0, 'damage'],
    { riders: ['sneakAttack'] },
    { notation: '1d6+3d6+4', riders: ['Sneak Attack'] },
  ],
  [
    'no sneak attack with a maul',
    ROGUE,
    ['weapons', 1, 'damage'],
    { riders: ['sneakAttack'] },
    { notation: '2d6', riders: [] },
  ],
  [
    'a +1 bow, which uses an arrow',
    ROGUE,
    ['weapons', 2, 'attack'],
    {},
    { notation: '1d20+8', consume: { have: 20, amount: 1 } },
  ],
  [
    'a dagger in the hands of a monk of level 5',
    { class: 'monk', level: 5, lists: { weapons: [{ ref: 'dagger' }] } },
    ['weapons', 0, 'damage'],
    {},
    { notation: '1d8+3' },
  ],
  [
    'a longsword in two hands',
    FIGHTER,
    ['weapons', 0, 'damageTwoHands'],
    {},
    { notation: '1d10+3', damageType: 'Slashing' },
  ],
  [
    'a potion, which is used up',
    FIGHTER,
    ['gear', 0, 'heal'],
    {},
    { notation: '2d4+2', kind: { heal: true }, consume: { column: 'quantity', have: 2 } },
  ],
  [
    'thrown acid',
    FIGHTER,
    ['gear', 1, 'throw'],
    {},
    { notation: '2d6', save: { ability: 'Dexterity', dc: 13, half: false } },
  ],
  ['Second Wind', FIGHTER, ['powers', 0, 'healing'], {}, { notation: '1d10+5' }],
  [
    'a fireball from a level 5 slot',
    WIZARD,
    ['spells', 0, 'damage'],
    { castLevel: 5 },
    {
      notation: '8d6+2d6',
      damageType: 'Fire',
      save: { ability: 'Dexterity', dc: 17, half: true },
    },
  ],
  ['a cantrip that has grown twice', WIZARD, ['spells', 1, 'damage'], {}, { notation: '3d10' }],
  [
    'magic missiles from a level 3 slot',
    WIZARD,
    ['spells', 2, 'damage'],
    { castLevel: 3 },
    { notation: '3d4+2d4+5', save: null },
  ],
  [
    'a spell that only asks for a save',
    WIZARD,
    ['spells', 3, 'save'],
    {},
    { notation: '0', save: { ability: 'Wisdom', dc: 17 } },
  ],
  [
    'a healing spell from a level 2 slot',
    CLERIC,
    ['spells', 0, 'heal'],
    { castLevel: 2 },
    { notation: '2d8+2d8+4' },
  ],
  ['Divine Spark at level 7', CLERIC, ['powers', 0, 'damage'], {}, { notation: '1d8+1d8+4' }],
])('the dice of %s', (_what, of, [list, row, key], { mode, riders, castLevel }, expected) => {
  const extras = castLevel === undefined ? {} : { castLevel }
  const built = buildListRoll(srdPack(), hero(of).sheet, list, row, key, mode, riders, extras)
  expect(built).toMatchObject(expected)
})

test('a critical hit rolls every die of a burning sword twice over', () => {
  const { sheet, character } = hero(FIGHTER)
  const burning = { ref: 'greatsword', tags: [{ ref: 'flameTongue', diceOn: true as const }] }
  const armed = { ...character, lists: { ...character.lists, weapons: [burning] } }
  const damage = buildListRoll(
    srdPack(),
    resolveCharacter(srdPack(), armed),
    'weapons',
    0,
    'damage',
  )
  expect(sheet.lists[0]?.rows[1]?.rolls[1]?.notation).toBe('2d6+3')
  expect(damage).toMatchObject({
    notation: '2d6+2d6+3',
    damageParts: [{ type: 'Fire', terms: 1 }],
  })
  const twice = compileCombat(srdPack())?.critDiceMultiplier ?? 1
  expect('notation' in damage && multiplyDice(damage.notation, twice)).toBe('4d6+4d6+3')
})

test.each([
  ['poisoned', 'prone', { kinds: ['attack'], ranged: false }, null],
  ['poisoned', '', { kinds: ['attack'], ranged: false }, 'disadvantage'],
  ['poisoned', '', { kinds: ['check'] }, 'disadvantage'],
  ['poisoned', '', { kinds: ['save', 'conSave'] }, null],
  ['', 'prone', { kinds: ['attack'], ranged: true }, 'disadvantage'],
  ['', 'paralyzed', { kinds: ['attack'], ranged: false }, 'advantage'],
  ['restrained', '', { kinds: ['save', 'dexSave'] }, 'disadvantage'],
  ['invisible', '', { kinds: ['attack'], ranged: true }, 'advantage'],
])('somebody %s against somebody %s rolls %j with %s', (self, against, roll, mode) => {
  const look = (ref: string) => srdPack().catalogs.conditions?.find((entry) => entry.key === ref)
  const on = (ref: string) => (ref ? [{ ref }] : [])
  expect(modeFor({ roll, self: on(self), against: on(against), look }).mode).toBe(mode)
})

test('an infernal tiefling who saves against a fireball of 30 takes 7', () => {
  const rules = compileCombat(srdPack())
  const tiefling = srdPack().catalogs.lineages?.find((of) => of.key === 'tieflingInfernal')
  if (!rules || !Array.isArray(tiefling?.resistances)) throw new Error('nothing to judge by')
  const blow = { saved: true, half: true, type: 'Fire', resistances: tiefling.resistances }
  expect(damageTaken(rules, 30, blow).damage).toBe(7)
})

test('an attack while poisoned takes the lower of two d20', () => {
  const built = buildListRoll(
    srdPack(),
    hero(FIGHTER).sheet,
    'weapons',
    0,
    'attack',
    'disadvantage',
  )
  expect(built).toMatchObject({ notation: '2d20kl1+6' })
})

test('Exhaustion takes 2 a level off every d20 and 5 ft off the Speed', () => {
  const { sheet } = hero({ ...FIGHTER, skills: ['athletics'], resources: { exhaustion: 2 } })
  const roll = (template: string, context: Record<string, unknown>) =>
    buildRoll(srdPack(), sheet, template, context)
  expect(roll('skill', { skill: 'athletics' })).toMatchObject({ notation: '1d20+2' })
  expect(roll('ability', { attribute: 'str' })).toMatchObject({ notation: '1d20-1' })
  expect(roll('bonus', { stat: 'conSave' })).toMatchObject({ notation: '1d20+1' })
  expect(buildListRoll(srdPack(), sheet, 'weapons', 0, 'attack')).toMatchObject({
    notation: '1d20+2',
  })
  expect(sheet.values.speed).toBe(20)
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
    ...{ class: 'wizard', species: 'elf', lineage: 'elfHighElf', background: 'sage' },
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
