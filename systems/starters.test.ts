/*
 * Takes the two system packs that lie beside it as JSON through the real engine and compares what
 * comes out with fixed numbers and dice notations. Characters start blank, get their choices and
 * list rows written in, and are resolved before a roll is built from them. Other tests run over
 * both packs and sweep their books, builder steps and creatures. The sweeps of books and creatures
 * collect faults as strings and compare the list with an empty one, so one run names each broken
 * entry. Tests load their own pack and share no state.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import {
  applyRest,
  blankCharacter,
  buildListRoll,
  buildRoll,
  formatProblems,
  loadPack,
  loadPackFile,
  resolveCharacter,
} from '../engine/index.ts'
import type { BuiltRoll, Pack, RollRefusal, StoredRow } from '../engine/types.ts'
import { list, record, text } from '../ground/input/read.ts'
import { damageTaken, judgeAttack } from '../play/combat/judge.ts'
import { compileCombat } from '../play/combat/rules.ts'
import { rollFormula } from '../play/dice/roll.ts'
import { denominationsOf, priceOf } from '../protocol/purse.ts'

/**
 * An id is also the stem of two file names, the system file and the bestiary. A pack added here
 * needs both, and then goes through the shared tests.
 */
const STARTERS = ['fantasy-d20', 'kessary']

function file(name: string): string {
  return join(import.meta.dirname, name)
}

function starter(id: string): Pack {
  return loadPackFile(file(`${id}.system.json`))
}

/**
 * A refused roll turns into its error text, so the reason shows up in the compared array in place
 * of the dice.
 */
function notation(roll: BuiltRoll | RollRefusal): string {
  return 'error' in roll ? roll.error : roll.notation
}

const trained = { proficient: true, rank: 0 }

test.each(STARTERS)('%s loads without an error or a warning', (id) => {
  const { problems } = loadPack(readFileSync(file(`${id}.system.json`), 'utf8'), id)
  expect(formatProblems(problems)).toBe('')
})

test('an elf scout of level 3 has the numbers and the dice of Fantasy d20', () => {
  const pack = starter('fantasy-d20')
  const scout = blankCharacter(pack, {
    fields: { people: 'elf', calling: 'scout', level: 3 },
    attributes: { might: 12, agility: 17, mind: 13, heart: 8 },
    skills: { stealth: trained },
  })
  // Rows are addressed by position further down: weapon 0 is the bow, and gear 2 is the potion
  // that gets drunk.
  scout.lists.weapons = [{ ref: 'bow' }]
  scout.lists.gear = [{ ref: 'leather', worn: true }, { ref: 'plate' }, { ref: 'redPotion' }]
  scout.lists.levels = [{ reached: 2, rolled: 7, how: 'Rolled' }]
  const sheet = resolveCharacter(pack, scout)

  // The row for level 2 stays in the list but must not count at level 1: 8 for the whole die and 1
  // for might make 9.
  const younger = { ...scout, fields: { ...scout.fields, level: 1 } }
  expect(resolveCharacter(pack, younger).values.vigor).toBe(9)
  expect(sheet.problems).toEqual([])
  expect(sheet.values).toMatchObject({
    agilityMod: 3,
    defense: 15, // 10, agility 3, leather 2; the plate stays in the bag
    agilitySave: 5,
    mightSave: 1,
    vigor: 23, // a whole d8, 7 rolled, 5 as the average of the level nobody rolled, 3 times might 1
    speed: 30,
    slots1: 0,
  })
  const bow = (roll: string, mode?: string, riders?: string[]) =>
    notation(buildListRoll(pack, sheet, 'weapons', 0, roll, mode, riders))
  // Stealth is agility 3 and 2 for training. Persuade is untrained and has only the -1 of heart 8.
  // Advantage changes the attack to two dice but leaves the damage dice alone, where the rider
  // adds its 1d6.
  expect([
    notation(buildRoll(pack, sheet, 'check', { skill: 'stealth' })),
    notation(buildRoll(pack, sheet, 'check', { skill: 'persuade' }, 'disadvantage')),
    bow('attack'),
    bow('attack', 'advantage'),
    bow('damage', 'advantage', ['ambush']),
    notation(buildListRoll(pack, sheet, 'gear', 2, 'drink')),
  ]).toEqual(['1d20+5', '2d20kl1-1', '1d20+5', '2d20kh1+5', '1d8+1d6+3', '2d4+2'])
})

test('a mage of level 5 has her spells, and casts them higher', () => {
  const pack = starter('fantasy-d20')
  const mage = blankCharacter(pack, {
    fields: { calling: 'mage', level: 5 },
    attributes: { mind: 16 },
  })
  mage.lists.spells = [{ ref: 'ember' }, { ref: 'sparks' }, { ref: 'mend' }]
  const sheet = resolveCharacter(pack, mage)

  expect(sheet.values).toMatchObject({ slots1: 4, slots2: 3, slots3: 1 })
  // Mind 16 gives 3 and level 5 gives 3 for proficiency, so the attack adds 6. The same two on top
  // of 8 make the save of 14 below.
  expect(buildListRoll(pack, sheet, 'spells', 0, 'attack')).toMatchObject({ notation: '1d20+6' })
  expect(buildListRoll(pack, sheet, 'spells', 0, 'damage')).toMatchObject({ notation: '2d8' })
  // Extra dice for a higher cast stay a term of their own: two more at level 3 here, one more at
  // level 2 for the healing below.
  expect(
    buildListRoll(pack, sheet, 'spells', 1, 'damage', undefined, [], { castLevel: 3 }),
  ).toMatchObject({ notation: '3d6+2d6', save: { ability: 'Agility', dc: 14, half: true } })
  expect(
    buildListRoll(pack, sheet, 'spells', 2, 'heal', undefined, [], { castLevel: 2 }),
  ).toMatchObject({ notation: '1d8+1d8+3', kind: { heal: true } })
})

test('a gleaner from Bellrow has the numbers and the stones of Kessary', () => {
  const pack = starter('kessary')
  const gleaner = blankCharacter(pack, {
    fields: { home: 'bellrow', trade: 'gleaner', armor: 'ropemail', marks: 7 },
    attributes: { arm: 2, foot: 3, eye: 5, tongue: 2, keel: 3 },
    skills: {
      watch: { proficient: true, rank: 1 },
      creep: trained,
      mend: trained,
      listen: trained,
      tend: trained,
      tales: trained,
    },
  })
  gleaner.lists.weapons = [{ ref: 'knife' }, { ref: 'harpoon' }]
  gleaner.lists.talents = [{ ref: 'lungs' }]
  // Already used up, so that the long rest at the end has something to give back.
  gleaner.lists.salvage = [{ ref: 'squall', uses: 0 }]
  const sheet = resolveCharacter(pack, gleaner)

  expect(sheet.problems).toEqual([])
  expect(sheet.values).toMatchObject({
    dodge: 2, // foot 3, less 1 in rope mail
    grip: 2,
    nerve: 3,
    pull: 6,
    spent: 6, // Watch from Practiced to Skilled is 3 more, Second Wind is 3
  })
  expect(sheet.resources).toMatchObject([{ max: 18 }, { max: 3 }]) // 8, twice keel 3, Second Wind 4
  const strike = (row: number, mode?: string, riders?: string[]) =>
    notation(buildListRoll(pack, sheet, 'weapons', row, 'attack', mode, riders))
  // A stone shows 1 or 2, so taking off the number of stones counts the twos: 7d2-7 runs from 0 to
  // 7. Advantage and disadvantage throw two stones more and keep the usual number, highest or
  // lowest. Brace takes only 2 off its five kept stones, so it runs from 3, the nerve itself, to
  // 8.
  expect([
    notation(buildRoll(pack, sheet, 'check', { skill: 'watch' })),
    notation(buildRoll(pack, sheet, 'check', { skill: 'watch' }, 'advantage')),
    notation(buildRoll(pack, sheet, 'check', { stat: 'eye', attribute: 'eye' })),
    notation(buildRoll(pack, sheet, 'brace', { stat: 'nerve' }, 'disadvantage')),
    strike(0),
    strike(0, 'disadvantage', ['aim']),
    strike(1, undefined, ['weight']),
    notation(buildListRoll(pack, sheet, 'weapons', 1, 'harm', undefined, ['weight'])),
  ]).toEqual([
    ...['7d2-7', '9d2kh7-7', '5d2-5', '7d2kl5-2'],
    ...['4d2-4', '8d2kl6-6', '2d2-2', '5d2+2d2'],
  ])

  const tired = { ...gleaner, resources: { health: { value: 4 }, kept: { value: 0 } } }
  const restored = (kind: 'short' | 'long') =>
    applyRest(pack, tired, kind).changes.map(({ name, to }) => `${name} ${to}`)
  // A short rest lifts breath from 4 to 7 and leaves the kept stones and the jar as they are. The
  // long one fills both resources to their maximum.
  expect(restored('short')).toEqual(['Breath 7'])
  expect(restored('long')).toEqual(['Breath 18', 'Kept stones 3', 'Jar of Squall 1'])
})

test('in Kessary two white stones land a blow on anything, and armor only softens it', () => {
  const rules = compileCombat(starter('kessary'))
  if (!rules) throw new Error('Kessary has no combat rules')
  const outcomes = [1, 2, 4, 5].map((white) => {
    // The first stones show 2 and the others 1. Six stones with four white add up to 10, and the
    // formula takes 6 off, which leaves the 4 that is judged.
    const rolls = Array.from({ length: 6 }, (_, i) => ({
      value: i < white ? 2 : 1,
      dropped: false,
    }))
    const stones = { notation: '6d2', sides: 2, sign: 1 as const, rolls, subtotal: 6 + white }
    // Six stones can't reach 40, so a hit with two shows that the total isn't measured against it.
    // The four counts sit on both sides of the two borders, 1 and 2 for a hit, 4 and 5 for a crit.
    return judgeAttack(rules, { formula: '6d2-6', dice: [stones], total: white }, 40).outcome
  })
  expect(outcomes).toEqual(['miss', 'hit', 'hit', 'crit'])

  const cut = { saved: false, half: false, type: 'Slashing' }
  // Half of 5 is 2.5, which comes out as 3. In the next case a save without half damage leaves 0,
  // and vulnerability can't raise that.
  expect(damageTaken(rules, 5, { ...cut, resistances: ['Slashing'] }).damage).toBe(3)
  expect(damageTaken(rules, 5, { ...cut, saved: true, vulnerabilities: ['Slashing'] }).damage).toBe(
    0,
  )
})

test.each(STARTERS)('whatever is in the books of %s can be rolled and bought', (id) => {
  const pack = starter(id)
  const coins = denominationsOf(pack)
  const faults: string[] = []
  for (const { key, catalog, maxRows } of pack.lists) {
    const entries = catalog ? (pack.catalogs[catalog] ?? []) : []
    for (const { key: ref, cost } of entries) {
      if (cost !== undefined && priceOf(cost, coins) === null)
        faults.push(`${ref} costs ${text(cost)}`)
    }
    // The whole catalog goes into one list below, a row for each entry, so it has to fit within
    // the list's limit.
    expect(entries.length).toBeLessThanOrEqual(maxRows)
    const character = blankCharacter(pack)
    character.lists[key] = entries.map((entry): StoredRow => ({ ref: entry.key }))
    const rows = resolveCharacter(pack, character).lists.find((one) => one.key === key)?.rows ?? []
    for (const row of rows) {
      for (const roll of row.rolls) {
        // A row's roll may have no notation, which is no fault. The others are really rolled,
        // since a bad formula shows itself there.
        const result = roll.notation === null ? {} : rollFormula(roll.notation)
        if ('error' in result) faults.push(`${row.ref} ${roll.key}: ${result.error}`)
      }
    }
  }
  expect(faults).toEqual([])
})

test.each(STARTERS)('every character that the builder of %s offers can be finished', (id) => {
  const pack = starter(id)
  const skills = pack.skills.map(({ key }) => key)
  const step = list(pack.builder?.steps)
    .map(record)
    .find(({ type }) => type === 'skills')
  // A path reads field.prop: the field leads to its catalog, and the prop names the place in each
  // entry where its skills stand.
  const entriesOf = (path: unknown) => {
    const [field = '', prop = ''] = text(path).split('.')
    const catalog = pack.fields.find(({ key }) => key === field)?.catalog ?? ''
    return (pack.catalogs[catalog] ?? []).map((entry) => ({
      entry,
      skills: list(entry[prop]).map((skill) => text(skill)),
    }))
  }
  const granting = entriesOf(step?.grant)
  const choosing = entriesOf(step?.from)
  const [, count = ''] = text(step?.count).split('.')

  // If a step or a catalog weren't found, the loops below would run zero times and pass without
  // having checked anything.
  expect(granting.length * choosing.length).toBeGreaterThan(0)
  for (const granted of granting) {
    for (const { entry, skills: offered } of choosing) {
      expect(skills).toEqual(expect.arrayContaining([...granted.skills, ...offered]))
      // A skill that is granted can't be chosen again. With five on offer, two of them granted,
      // and three to choose, exactly enough are left. An entry without a count gives NaN, which
      // fails the comparison too.
      const free = offered.filter((skill) => !granted.skills.includes(skill))
      expect(free.length, `${granted.entry.key} ${entry.key}`).toBeGreaterThanOrEqual(
        Number(entry[count]),
      )
    }
  }
})

test.each(STARTERS)('every creature of %s can be fought', (id) => {
  const rules = compileCombat(starter(id))
  const bestiary = record(JSON.parse(readFileSync(file(`${id}.bestiary.json`), 'utf8')))
  const faults: string[] = []
  for (const creature of list(bestiary.creatures).map(record)) {
    const saves = Object.keys(record(creature.saves))
    const actions = [...list(creature.actions), ...list(creature.bonusActions)].map(record)
    for (const { name, damage, save } of actions) {
      // Saves that an action asks of its target are looked up in the same table as the creature's
      // own.
      if (save) saves.push(text(record(save).ability))
      for (const { dice } of list(damage).map(record)) {
        if ('error' in rollFormula(dice)) faults.push(`${creature.key}, ${name}: ${dice}`)
      }
    }
    for (const ability of saves) {
      // Without combat rules nothing is found, so each save is reported instead of being passed
      // over.
      if (!rules?.saves[ability]) faults.push(`${creature.key} has no save called ${ability}`)
    }
  }
  expect(bestiary.packId).toBe(id)
  expect(faults).toEqual([])
})
