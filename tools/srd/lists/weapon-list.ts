import { TIRED } from '../derived.ts'
import type { Entry } from '../entry.ts'
import { DAMAGE_TYPE, DESCRIPTION, dice, number, QUANTITY, text, tick } from './columns.ts'

/** The button shows for one way of holding the weapon only. */
function held(twoHands: boolean): Record<string, unknown> {
  return { showWhen: { column: 'twoHands', is: [twoHands] } }
}

export function weaponList(): Entry {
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
      tick('monkWeapon', 'Monk weapon'),
      tick('trained', 'Proficient', true),
      tick('usesAmmo', 'Uses ammunition'),
      number('ammo', 'Ammunition', { min: 0, max: 999 }),
      number('weight', 'Pounds', { min: 0 }),
      DESCRIPTION,
    ],
    catalogProps: ['fx'],
    rowDerived: [
      {
        key: 'skill',
        name: 'Ability modifier',
        formula:
          'finesse || class.monk && monkWeapon ? max(strMod, dexMod) : ranged ? dexMod : strMod',
      },
      // Lets a rider that also works with spells tell a weapon from one.
      { key: 'isWeapon', name: 'Weapon', formula: '1' },
    ],
    rolls: [
      {
        key: 'attack',
        name: 'Attack',
        formula: `1d20 + skill + (trained ? prof : 0) + (ranged && feats.archery ? 2 : 0) - ${TIRED}`,
        attack: true,
        consumes: { column: 'ammo', when: 'usesAmmo' },
      },
      {
        key: 'damage',
        name: 'Damage',
        formula: '{damage} + skill',
        modes: false,
        damage: true,
        ...held(false),
      },
      {
        key: 'damageTwoHands',
        name: 'Damage',
        formula: '{twoHandDamage} + skill',
        modes: false,
        damage: true,
        ...held(true),
      },
      {
        key: 'offHand',
        name: 'Off-hand damage',
        formula: '{damage} + (feats.twoWeapons ? skill : min(0, skill))',
        modes: false,
        damage: true,
        when: 'light',
      },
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
    picker: ['damage', 'damageType', 'reach', 'properties'],
    filters: [{ key: 'damageType', name: 'Damage types' }],
    // The text below tells every property already.
    cardSkip: [
      'properties',
      'finesse',
      'light',
      'ranged',
      'twoHands',
      'usesAmmo',
      'ammo',
      'trained',
      'monkWeapon',
    ],
    detail: ['description'],
  }
}
