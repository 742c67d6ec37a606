/*
 * Builds the definition of the weapon list, in which each row works out its own attack and damage.
 * Ticks such as finesse, ranged and martial feed the derived numbers of rowDerived(), and the
 * rolls in weaponList() add those up. Totals from class, feats and gear flow into the same
 * formulas, so a worn armor or a learned feat changes the rolls without an edit to the row. The
 * formulas are text, which makes the column keys and derived names a contract between the two
 * functions.
 */
import { TIRED } from '../derived.ts'
import type { Entry } from '../entry.ts'
import { MARTIAL_TOO } from '../fields.ts'
import { DAMAGE_TYPE, DESCRIPTION, dice, number, QUANTITY, text, tick } from './columns.ts'

/** The button shows for one way of holding the weapon only. */
function held(twoHands: boolean): Record<string, unknown> {
  // Called with true for one roll and false for the other, so exactly one of the two damage
  // buttons fits the state of the twoHands tick.
  return { showWhen: { column: 'twoHands', is: [twoHands] } }
}

/** Damage with the weapon's own dice, or with those of whoever makes more of it. */
function harm(key: string, name: string, formula: string, when: object): Entry {
  // leastDice points at the derived numbers dice and sides. For a monk with a martial die of 6, a
  // dagger of 1d4 is held to at least 1d6; for others sides comes to 0 and the weapon's own dice
  // stand. The last argument is spread whole, so it may carry showWhen as well as when.
  return {
    key,
    name,
    formula,
    modes: false,
    damage: true,
    leastDice: { count: 'dice', sides: 'sides' },
    ...when,
  }
}

/** Who is trained with a weapon that not everybody knows. */
const KNOWS_MARTIAL = [
  'class.martial',
  MARTIAL_TOO,
  'light && class.martialLight',
  'finesse && class.martialFinesse',
  'bow && gear.bracersOfArchery',
].join(' || ')

/**
 * The entries build on each other: shot feeds skill, withStrength and archery, and asMonk feeds
 * skill, withStrength and sides. A ranged weapon that is also thrown isn't a shot, so a javelin
 * uses Strength. Finesse and Martial Arts take the better of the two: Strength 1 and Dexterity 3
 * give 3.
 */
function rowDerived(): Entry[] {
  // asMonk ends as soon as armor or a shield is worn, and with it the free choice of ability and
  // the bigger die. In training, the parentheses keep trained in force for each way of knowing a
  // martial weapon; without them one of those ways alone would be enough.
  const numbers: [string, string, string][] = [
    ['shot', 'A ranged weapon', 'ranged && !thrown'],
    ['asMonk', 'Martial Arts', 'class.monk && monkWeapon && !gear.armorBase && !gear.shields'],
    [
      'skill',
      'Ability modifier',
      'finesse || asMonk ? max(strMod, dexMod) : shot ? dexMod : strMod',
    ],
    ['withStrength', 'Swung with Strength', 'finesse || asMonk ? strMod >= dexMod : !shot'],
    ['training', 'Training', `trained && (!martial || ${KNOWS_MARTIAL}) ? prof : 0`],
    ['dice', 'Damage dice at least', '1'],
    ['sides', 'With this many sides', 'asMonk * martialDie'],
    ['archery', 'Fighting Style', '2 * (shot && feats.archery)'],
    ['bracers', 'Bracers of Archery', '2 * (bow && gear.bracersOfArchery)'],
    // Lets a rider that also works with spells tell a weapon from one.
    ['isWeapon', 'Weapon', '1'],
  ]
  // Turns the short triples into the objects that the list wants; their order, key then name then
  // formula, is what gives each string its meaning.
  return numbers.map(([key, name, formula]) => ({ key, name, formula }))
}

/**
 * Damage with one hand and with two are separate rolls over separate dice columns, and the row
 * switch picks between them; it needs dice in twoHandDamage to offer the choice. Weight is
 * multiplied by quantity, so three axes of 2 pounds give 6.
 */
export function weaponList(): Entry {
  // Off-hand damage leaves out a good modifier unless the feat is there, but min keeps a bad one:
  // a skill of 3 adds 0, and -1 still takes 1 away. An attack uses up ammunition only where
  // usesAmmo is ticked.
  return {
    key: 'weapons',
    name: 'Weapons',
    catalog: 'weapons',
    maxRows: 30,
    columns: [
      text('name', 'Name'),
      QUANTITY,
      dice('damage', 'Damage'),
      dice('twoHandDamage', 'Damage with two hands'),
      DAMAGE_TYPE,
      text('reach', 'Reach or range'),
      text('properties', 'Properties'),
      tick('twoHands', 'Held in two hands'),
      tick('finesse', 'Finesse'),
      tick('light', 'Light'),
      tick('ranged', 'Ranged'),
      tick('thrown', 'Thrown with the ability it is swung with'),
      tick('martial', 'Martial weapon'),
      tick('bow', 'Longbow or Shortbow'),
      tick('monkWeapon', 'Monk weapon'),
      tick('trained', 'Proficient', true),
      tick('usesAmmo', 'Uses ammunition'),
      number('ammo', 'Ammunition', { min: 0, max: 999 }),
      number('weight', 'Pounds', { min: 0 }),
      DESCRIPTION,
    ],
    catalogProps: ['fx', 'cost'],
    rowDerived: rowDerived(),
    rolls: [
      {
        key: 'attack',
        name: 'Attack',
        formula: `1d20 + skill + training + archery - ${TIRED}`,
        attack: true,
        consumes: { column: 'ammo', when: 'usesAmmo' },
      },
      harm('damage', 'Damage', '{damage} + skill + bracers', held(false)),
      harm('damageTwoHands', 'Damage', '{twoHandDamage} + skill', held(true)),
      harm('offHand', 'Off-hand damage', '{damage} + (feats.twoWeapons ? skill : min(0, skill))', {
        when: 'light',
      }),
    ],
    provides: [{ name: 'weight', column: 'weight', multiplyBy: 'quantity' }],
    tags: { catalog: 'weaponTags', max: 12 },
    rowSwitch: {
      column: 'twoHands',
      needs: 'twoHandDamage',
      off: 'One hand',
      on: 'Two hands',
      name: 'How it is held',
    },
    counter: { column: 'ammo', when: 'usesAmmo', name: 'ammunition' },
    summary: [
      { column: 'quantity', prefix: '×', skip: 1 },
      { column: 'damageType' },
      { column: 'reach' },
      { column: 'properties' },
    ],
    picker: ['damage', 'damageType', 'reach', 'properties', 'cost'],
    filters: [{ key: 'damageType', name: 'Damage types' }],
    // The text below tells every property already.
    cardSkip: [
      'properties',
      'finesse',
      'light',
      'ranged',
      'thrown',
      'martial',
      'bow',
      'twoHands',
      'usesAmmo',
      'ammo',
      'trained',
      'monkWeapon',
    ],
    detail: ['description'],
  }
}
