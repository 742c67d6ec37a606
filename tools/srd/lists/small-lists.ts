// The short lists: feats, class options, languages, tools, hit points by level, magic that is switched on,
// and features that roll.
import { TIRED } from '../derived.ts'
import type { Entry } from '../entry.ts'
import { INVOCATION, METAMAGIC } from '../feats.ts'
import { DAMAGE_TYPE, DESCRIPTION, dice, number, SAVE, select, text, tick } from './columns.ts'

/**
 * Says whether a row made from the catalog entry ref is in the list. The ref falls back to the
 * name, so it is given only where the two differ: twoWeapons looks for twoWeaponFighting.
 */
function has(name: string, ref = name): Record<string, unknown> {
  return { name, combine: 'any', ref }
}

/**
 * Formulas elsewhere read these totals under the list's key, as feats.archery and feats.twoWeapons
 * in the weapon list, so the names are a contract with them. Most feats only matter as a yes or
 * no, but magicInitiate is counted: two rows of it give initiations 2, where 'any' would lose the
 * second.
 */
export function featList(): Entry {
  return {
    key: 'feats',
    name: 'Feats',
    catalog: 'feats',
    maxRows: 30,
    columns: [text('name', 'Name'), text('source', 'From'), DESCRIPTION],
    catalogProps: ['prerequisite', 'repeatable', 'increase'],
    provides: [
      has('alert'),
      has('archery'),
      has('defense'),
      has('twoWeapons', 'twoWeaponFighting'),
      has('greatWeapons', 'greatWeaponFighting'),
      { name: 'initiations', combine: 'count', ref: 'magicInitiate' },
    ],
    summary: [{ column: 'source' }],
    picker: ['prerequisite'],
    detail: ['description'],
  }
}

/** Invocations that the sheet's switches and numbers read. */
const INVOCATIONS_THAT_COUNT = [
  'agonizingBlast',
  'lifedrinker',
  'pactOfTheBlade',
  'pactOfTheTome',
  'eldritchSmite',
]

/**
 * Metamagic and invocations share one list and are told apart by kind. The choices of the column
 * and the conditions of the two counts use the same constants, so they can't drift apart. With two
 * Metamagic rows and three invocations, metamagic is 2 and invocations is 3, and the invocations
 * named above also give a yes or no each.
 */
export function optionList(): Entry {
  return {
    key: 'options',
    name: 'Class options',
    catalog: 'classOptions',
    maxRows: 20,
    columns: [
      text('name', 'Name'),
      select('kind', 'Kind', [METAMAGIC, INVOCATION]),
      number('points', 'Sorcery Points'),
      DESCRIPTION,
    ],
    catalogProps: ['minLevel', 'prerequisite', 'repeatable'],
    provides: [
      { name: 'invocations', combine: 'count', where: { kind: INVOCATION } },
      { name: 'metamagic', combine: 'count', where: { kind: METAMAGIC } },
      ...INVOCATIONS_THAT_COUNT.map((key) => has(key)),
    ],
    summary: [{ column: 'points', prefix: 'Sorcery Points: ', skip: 0 }],
    picker: ['prerequisite'],
    filters: [{ key: 'kind', name: 'Kinds' }],
    detail: ['description'],
  }
}

/**
 * Holds words only: it gives no totals and has no rolls, so nothing is computed from its rows
 * here.
 */
export function languageList(): Entry {
  return {
    key: 'languages',
    name: 'Languages',
    catalog: 'languages',
    maxRows: 20,
    columns: [text('name', 'Name'), DESCRIPTION],
    detail: ['description'],
  }
}

/**
 * The check adds prof without asking for training, so a row in this list means that the character
 * is proficient with the tool. The ability column decides which modifier abilityMod stands for on
 * that row. The gear.checks total comes from the item list and is there while the luckstone is
 * attuned.
 */
export function toolList(): Entry {
  return {
    key: 'tools',
    name: 'Tools',
    catalog: 'tools',
    maxRows: 20,
    columns: [
      text('name', 'Name'),
      { key: 'ability', name: 'Ability', type: 'attribute' },
      DESCRIPTION,
    ],
    rolls: [
      { key: 'check', name: 'Check', formula: `1d20 + abilityMod + prof + gear.checks - ${TIRED}` },
    ],
    detail: ['description'],
  }
}

/** One row for each level after the first, written by Level Up. */
export function levelList(): Entry {
  // Makes 19 totals, at2 to at20, one for each level that gained may hold: index 0 becomes at2 and
  // index 18 becomes at20. Each takes the highest die among the rows of its level, so a doubled
  // level doesn't add up: rows of 4 and 7 for level 5 give at5 as 7. If the range of gained
  // changes, the length and the offset here must follow.
  return {
    key: 'levels',
    name: 'Hit points by level',
    maxRows: 30,
    columns: [
      number('gained', 'Level', { min: 2, max: 20, default: 2 }),
      number('rolled', 'Hit die', { min: 0, max: 30 }),
      select('method', 'How', ['Rolled', 'Average']),
    ],
    provides: Array.from({ length: 19 }, (_, at) => ({
      name: `at${at + 2}`,
      column: 'rolled',
      combine: 'max',
      where: { gained: at + 2 },
    })),
    sortBy: ['gained'],
    summary: [
      { column: 'gained', prefix: 'Level ' },
      { column: 'rolled', suffix: ' on the die' },
      { column: 'method', skip: 'Rolled' },
    ],
  }
}

/**
 * Totals with a column count only rows whose on is ticked. Plain bonuses add up, so two effects of
 * +1 to Armor Class give 2. Values that stand in for another take the highest: acBase 13 beside
 * acBase 15 gives 15, and acLeast and strSet work the same way.
 */
export function activeMagicList(): Entry {
  // speedTimes tells how many times the Speed is added, not what it is multiplied by: with a Speed
  // of 30, a 1 adds another 30. The summary hides numbers that are 0, so a row shows only what it
  // really changes.
  return {
    key: 'magic',
    name: 'Active magic',
    catalog: 'activeMagic',
    maxRows: 20,
    columns: [
      text('name', 'Name'),
      tick('on', 'In effect', true),
      number('acPlus', 'Adds to Armor Class'),
      number('acBase', 'Armor Class without armor'),
      number('acLeast', 'Armor Class is at least'),
      number('savePlus', 'Adds to saves'),
      number('dexSavePlus', 'Adds to Dexterity saves'),
      number('speedPlus', 'Adds to Speed'),
      number('speedTimes', 'Adds this many times your Speed'),
      number('hpPlus', 'Adds to hit points'),
      number('hpLevelPlus', 'Adds to hit points each level'),
      tick('scales', 'Charisma counts for Armor Class'),
      number('strSet', 'Strength becomes'),
      number('spellDcPlus', 'Adds to the spell save DC'),
      DESCRIPTION,
    ],
    provides: [
      { name: 'ac', column: 'acPlus', when: 'on' },
      { name: 'acBase', column: 'acBase', combine: 'max', when: 'on' },
      { name: 'acLeast', column: 'acLeast', combine: 'max', when: 'on' },
      { name: 'saves', column: 'savePlus', when: 'on' },
      { name: 'dexSave', column: 'dexSavePlus', when: 'on' },
      { name: 'speed', column: 'speedPlus', when: 'on' },
      { name: 'speedTimes', column: 'speedTimes', when: 'on' },
      { name: 'hp', column: 'hpPlus', when: 'on' },
      { name: 'hpPerLevel', column: 'hpLevelPlus', when: 'on' },
      { name: 'scales', column: 'scales', combine: 'any', when: 'on' },
      { name: 'strSet', column: 'strSet', combine: 'max', when: 'on' },
      { name: 'spellDc', column: 'spellDcPlus', when: 'on' },
      has('bless'),
    ],
    quickToggle: 'on',
    summary: [
      { column: 'acPlus', prefix: 'AC ', format: 'modifier', skip: 0 },
      { column: 'acBase', prefix: 'AC ', skip: 0 },
      { column: 'acLeast', prefix: 'AC at least ', skip: 0 },
      { column: 'savePlus', prefix: 'saves ', format: 'modifier', skip: 0 },
      { column: 'dexSavePlus', prefix: 'Dexterity saves ', format: 'modifier', skip: 0 },
      { column: 'speedPlus', prefix: 'Speed ', format: 'modifier', skip: 0 },
      { column: 'hpPlus', prefix: 'HP ', format: 'modifier', skip: 0 },
      { column: 'strSet', prefix: 'Strength ', skip: 0 },
      { column: 'spellDcPlus', prefix: 'spell save DC ', format: 'modifier', skip: 0 },
    ],
    picker: ['description'],
    detail: ['description'],
  }
}

/**
 * The key does double duty as the roll's key and as the column that holds its dice, so it must be
 * one of the list's dice columns. The dice in more are added once for each level reached: with
 * 2d6, more 1d6 and levels 5, 11 and 17, a character of level 11 passes two of them and rolls 4d6.
 * The test for > 0 keeps a level left at 0 from counting as reached by everybody.
 */
function powerRoll(key: string, name: string, more: Record<string, unknown>): Entry {
  return {
    key,
    name,
    formula: `{${key}} + bonus`,
    modes: false,
    scaleDice: {
      column: 'more',
      times:
        '(first > 0 && level >= first) + (second > 0 && level >= second) + (third > 0 && level >= third)',
    },
    ...more,
  }
}

/**
 * One row can heal, harm, breathe and roll something else, and all four rolls add the same bonus,
 * worked out once per row. With an ability modifier of 3 at level 5, addsMod alone gives 3,
 * addsLevel alone 5, and both give 8.
 */
export function powerList(): Entry {
  // Shared by the damage and the breath, which differ only in the save DC they ask against:
  // featureDc or breathDc. The strings save, halfOnSave and damageType name columns of the row,
  // not fixed values.
  const harm = { damage: true, save: 'save', halfOnSave: 'halfOnSave', suffix: 'damageType' }
  return {
    key: 'powers',
    name: 'Features',
    catalog: 'powers',
    maxRows: 20,
    columns: [
      text('name', 'Name'),
      dice('healing', 'Healing'),
      dice('damage', 'Damage'),
      dice('breath', 'Damage of a breath'),
      dice('other', 'Another roll'),
      DAMAGE_TYPE,
      SAVE,
      tick('halfOnSave', 'A save halves it'),
      { key: 'ability', name: 'Ability', type: 'attribute' },
      tick('addsMod', 'Adds the ability'),
      tick('addsLevel', 'Adds your level'),
      dice('more', 'Dice it gains'),
      number('first', 'At level'),
      number('second', 'And at level'),
      number('third', 'And at level'),
      DESCRIPTION,
    ],
    rowDerived: [
      {
        key: 'bonus',
        name: 'What it adds',
        formula: 'addsMod * abilityMod + addsLevel * level',
      },
    ],
    rolls: [
      powerRoll('healing', 'Heal', { heal: true }),
      powerRoll('damage', 'Damage', { ...harm, saveDC: 'featureDc' }),
      powerRoll('breath', 'Breathe', { ...harm, saveDC: 'breathDc' }),
      powerRoll('other', 'Roll', {}),
    ],
    picker: ['description'],
    cardSkip: ['ability', 'addsMod', 'addsLevel', 'more', 'first', 'second', 'third'],
    detail: ['description'],
  }
}
