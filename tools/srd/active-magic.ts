// Spells and boons that change numbers of the sheet for as long as they are switched on.
import { type Entry, entry } from './entry.ts'
import type { Facts } from './facts.ts'
import { keyOf } from './words.ts'

function boon(
  key: string,
  name: string,
  description: string,
  numbers: Record<string, unknown>,
): Entry {
  return entry({ key, name, ...numbers, description })
}

function spells(): Entry[] {
  return [
    boon('mageArmor', 'Mage Armor', 'Armor Class 13 + Dexterity without armor, for 8 hours.', {
      acBase: 13,
    }),
    boon('shieldSpell', 'Shield', 'Reaction: +5 Armor Class until your next turn.', { acPlus: 5 }),
    boon('shieldOfFaith', 'Shield of Faith', '+2 Armor Class, Concentration.', { acPlus: 2 }),
    boon('barkskin', 'Barkskin', 'Armor Class at least 17.', { acLeast: 17 }),
    boon('haste', 'Haste', 'Double Speed, +2 Armor Class and one more action.', {
      acPlus: 2,
      speedTimes: 1,
    }),
    boon('slow', 'Slowed by magic', 'Half Speed, −2 Armor Class and Dexterity saves.', {
      acPlus: -2,
      dexSavePlus: -2,
      speedTimes: -0.5,
    }),
    boon('wardingBond', 'Warding Bond', '+1 Armor Class and saves, half of all damage.', {
      acPlus: 1,
      savePlus: 1,
    }),
    boon(
      'bless',
      'Bless',
      'A d4 on attacks and saves. Switch it on above your weapons as well, and roll it by hand for saves.',
      {},
    ),
    boon('longstrider', 'Longstrider', 'Speed +10 ft for an hour.', { speedPlus: 10 }),
    boon('aid', 'Aid', '+5 hit points, and 5 more for each slot level above 2.', { hpPlus: 5 }),
  ]
}

function cover(): Entry[] {
  return [
    boon('halfCover', 'Half cover', '+2 Armor Class, and +2 to Dexterity saves.', {
      acPlus: 2,
      dexSavePlus: 2,
    }),
    boon('moreCover', 'Three-quarters cover', '+5 Armor Class, and +5 to Dexterity saves.', {
      acPlus: 5,
      dexSavePlus: 5,
    }),
  ]
}

function features(): Entry[] {
  return [
    boon(
      'innateSorcery',
      'Innate Sorcery',
      'Sorcerer, for a minute: +1 to the save DC of your spells, and Advantage on your spell attacks.',
      { spellDcPlus: 1 },
    ),
    boon(
      'draconicResilience',
      'Draconic Resilience',
      'Draconic Sorcery: a hit point more each level, and Armor Class 10 + Dexterity + Charisma without armor.',
      { hpLevelPlus: 1, scales: true },
    ),
    boon(
      'auraOfProtection',
      "A paladin's aura",
      'Saves better by the Charisma modifier of the paladin near you.',
      { savePlus: 3 },
    ),
  ]
}

/** Magic items that work only for a while, or only somewhere. */
function items(facts: Facts): Entry[] {
  const potion = facts.magicItems.find((of) => of.key === 'potion-of-giant-strength')
  return [
    ...(potion?.variants ?? []).map(({ name, strength }) =>
      boon(
        keyOf(`giant strength ${name}`),
        `Giant Strength (${name})`,
        `Potion of Giant Strength: Strength ${strength} for an hour.`,
        { strSet: strength },
      ),
    ),
    boon('bootsOfSpeed', 'Boots of Speed', 'Double Speed for up to 10 minutes a day.', {
      speedTimes: 1,
    }),
    boon(
      'plantedRod',
      'Rod of Alertness, planted',
      '+1 Armor Class and saves within 60 ft of the rod, for 10 minutes.',
      { acPlus: 1, savePlus: 1 },
    ),
  ]
}

export function activeMagic(facts: Facts): Entry[] {
  const groups = {
    Spells: spells(),
    Cover: cover(),
    Features: features(),
    'Magic items': items(facts),
  }
  return Object.entries(groups).flatMap(([group, boons]) => boons.map((of) => ({ ...of, group })))
}
