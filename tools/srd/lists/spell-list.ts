/*
 * Builds the definition of the spell list: the columns of a spell, its rolls, and counts of what
 * is known and prepared. The columns come first in importance, since rolls name them for dice,
 * saves, damage types and conditions. A cast passes through the row's derived number higher, the
 * slot's level less the spell's own, which drives all the extra dice and flat numbers. The state
 * column decides separately whether a spell counts as prepared.
 */
import { CANTRIP_DICE } from '../cantrips.ts'
import type { Entry } from '../entry.ts'
import { levelName } from '../spells.ts'
import {
  DAMAGE_TYPE,
  DAMAGE_TYPES,
  DESCRIPTION,
  dice,
  long,
  number,
  SAVE,
  SAVES,
  select,
  text,
  tick,
} from './columns.ts'

/**
 * Kept apart from READY because the counts below ask for this state alone, while READY also takes
 * in spells that are always there.
 */
const PREPARED = 'Prepared'
/** Spells that are always ready, from a species or a subclass, don't count against what a class may know. */
export const READY = [PREPARED, 'Always']
/**
 * The one state outside READY. A spell in it stays in the list and still adds to the total named
 * all.
 */
const NOT_READY = 'Not prepared'

const SCHOOLS = [
  'Abjuration',
  'Conjuration',
  'Divination',
  'Enchantment',
  'Evocation',
  'Illusion',
  'Necromancy',
  'Transmutation',
]

/**
 * Adds the dice in the given column once for each level above the spell's own. A level 3 spell of
 * 8d6 with 1d6 here, cast with a level 5 slot, has higher at 2 and rolls 10d6. At its own level
 * nothing is added.
 */
function upcast(column: string): Record<string, unknown> {
  return { scaleDice: { column, times: 'higher' } }
}

/**
 * What each harmful roll shares. The column that names the save is left out, because further
 * damage may ask for another save than the first: laterSave instead of save.
 */
const HARM = { modes: false, damage: true, saveDC: 'spellDc', halfOnSave: 'halfOnSave' }

/**
 * Keys here are used as names in the formulas, conditions and scaling of rolls(), and again in the
 * totals, summary and cardSkip of spellList(). The label is only what people read, so it can
 * change freely, but a key can't.
 */
function columns(): Entry[] {
  return [
    text('name', 'Name'),
    select('state', 'Prepared', [...READY, NOT_READY]),
    number('spellLevel', 'Level', { min: 0, max: 9 }),
    select('school', 'School', SCHOOLS),
    text('classes', 'Classes'),
    text('castingTime', 'Casting time'),
    text('range', 'Range'),
    text('components', 'Components'),
    text('duration', 'Duration'),
    tick('attackRoll', 'Spell attack'),
    tick('ranged', 'Ranged'),
    dice('damage', 'Damage'),
    DAMAGE_TYPE,
    tick('damageMod', 'Damage adds your modifier'),
    tick('grows', 'Grows at levels 5, 11 and 17'),
    dice('upcast', 'Damage for each higher slot'),
    dice('second', 'Damage of another type'),
    select('secondType', 'Its type', DAMAGE_TYPES),
    dice('secondUpcast', 'Damage of that type for each higher slot'),
    number('flatUp', 'Flat number for each higher slot'),
    SAVE,
    tick('halfOnSave', 'A save halves it'),
    tick('saveAlone', 'Asks for a save without damage'),
    dice('later', 'Further damage'),
    text('laterNote', 'When it comes'),
    select('laterType', 'Type of the further damage, if another', DAMAGE_TYPES),
    tick('laterMod', 'Further damage adds your modifier'),
    dice('laterUpcast', 'Further damage for each higher slot'),
    select('laterSave', 'Save against it', SAVES),
    dice('healing', 'Healing'),
    tick('healMod', 'Healing adds your modifier'),
    dice('healUpcast', 'Healing for each higher slot'),
    dice('other', 'Another roll'),
    text('otherNote', 'What it is for'),
    DESCRIPTION,
    long('higher', 'With a higher slot or level'),
    long('summons', 'What it calls'),
  ]
}

/**
 * A spell may hit at once and hurt again later, so the two have separate dice, type, save and
 * growth. The second damage type rides along with the damage roll through also and grows by its
 * own column.
 */
function rolls(): Entry[] {
  // diceMultiplier raises the number of dice with CANTRIP_DICE only where grows is ticked; other
  // spells keep a factor of 1 and grow through upcast. flatUp is for spells that gain a number
  // instead of dice: with 5 and a slot two levels higher, damage or healing gains 10. Target saves
  // rolls a plain 0, since it is there for spells that ask for a save and deal no damage.
  return [
    {
      key: 'attack',
      name: 'Attack',
      formula: '1d20 + spellAttack',
      attack: true,
      when: 'attackRoll',
    },
    {
      key: 'damage',
      name: 'Damage',
      formula: '{damage} + damageMod * spellMod + flatUp * higher',
      ...HARM,
      save: 'save',
      diceMultiplier: `grows ? ${CANTRIP_DICE} : 1`,
      ...upcast('upcast'),
      also: { dice: 'second', type: 'secondType', more: 'secondUpcast' },
      suffix: 'damageType',
    },
    {
      key: 'save',
      name: 'Target saves',
      formula: '0',
      ...HARM,
      save: 'save',
      when: 'saveAlone',
      suffix: 'save',
    },
    {
      key: 'later',
      name: 'Also',
      formula: '{later} + laterMod * spellMod',
      ...HARM,
      save: 'laterSave',
      damageType: 'laterType',
      // The hit has paid for the first damage.
      needsHit: false,
      ...upcast('laterUpcast'),
      suffix: 'laterNote',
    },
    {
      key: 'heal',
      name: 'Heal',
      formula: '{healing} + healMod * spellMod + flatUp * higher',
      modes: false,
      heal: true,
      ...upcast('healUpcast'),
    },
    { key: 'other', name: 'Roll', formula: '{other}', modes: false, suffix: 'otherNote' },
  ]
}

/**
 * Counts rows whose level is any of those given and whose state is exactly Prepared. A spell set
 * to Always is left out, so a cantrip from a species doesn't use up one that the class allows.
 */
function counted(name: string, levels: readonly number[]): Record<string, unknown> {
  return { name, combine: 'count', when: 'state', is: PREPARED, where: { spellLevel: levels } }
}

/**
 * Cantrips and spells with levels are counted apart, because level 0 goes to cantrips and levels 1
 * to 9 go to prepared. The total named all has no condition and takes in each row, ready or not.
 */
export function spellList(): Entry {
  // Ten pairs for levels 0 to 9, turned into the headings of the groups below. The level becomes a
  // string because it ends up as an object key.
  const levels = Array.from({ length: 10 }, (_, level) => [String(level), levelName(level)])
  // Casting a level 2 spell with a level 4 slot makes higher 2, and the rolls read that number.
  // The casting part names the level column too, so spellLevel has to stay the same in the
  // formula, in the grouping and there.
  return {
    key: 'spells',
    name: 'Spells',
    catalog: 'spells',
    maxRows: 150,
    columns: columns(),
    catalogProps: ['fx'],
    rowDerived: [
      { key: 'higher', name: 'Levels above its own', formula: 'castLevel - spellLevel' },
    ],
    rolls: rolls(),
    provides: [
      { name: 'all', combine: 'count' },
      counted('cantrips', [0]),
      counted('prepared', [1, 2, 3, 4, 5, 6, 7, 8, 9]),
      { name: 'hex', combine: 'any', ref: 'hex' },
      { name: 'huntersMark', combine: 'any', ref: 'huntersMark' },
      { name: 'divineFavor', combine: 'any', ref: 'divineFavor' },
      { name: 'trueStrike', combine: 'any', ref: 'trueStrike' },
      { name: 'shillelagh', combine: 'any', ref: 'shillelagh' },
    ],
    casting: {
      levelColumn: 'spellLevel',
      slotPrefix: 'slots',
      pactSlots: 'pactSlots',
      pactLevel: 'pactLevel',
    },
    quickToggle: 'state',
    sortBy: ['spellLevel', 'name'],
    groupBy: 'spellLevel',
    groupLabels: Object.fromEntries(levels),
    summary: [
      { column: 'castingTime' },
      { column: 'range' },
      { column: 'duration', skip: 'Instantaneous' },
    ],
    picker: ['school', 'castingTime', 'range'],
    filters: [
      { key: 'classes', name: 'Classes', split: ',', from: 'class' },
      { key: 'group', name: 'Levels' },
      { key: 'school', name: 'Schools' },
    ],
    cardSkip: [
      'spellLevel',
      'classes',
      'attackRoll',
      'ranged',
      'damageMod',
      'grows',
      'upcast',
      'flatUp',
      'halfOnSave',
      'saveAlone',
      'second',
      'secondType',
      'secondUpcast',
      'later',
      'laterType',
      'laterNote',
      'laterMod',
      'laterUpcast',
      'laterSave',
      'healMod',
      'healUpcast',
      'other',
      'otherNote',
      'summons',
    ],
    detail: ['description', 'higher', 'summons'],
  }
}
