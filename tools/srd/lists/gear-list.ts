/*
 * Builds the definition of the character's item list: its columns, its rolls, and the totals that
 * other parts of the sheet read as gear.something, such as gear.checks in the tool list and
 * gear.armorBase in the weapon list. Small helpers shape one total each, totals() gathers them,
 * and gearList() puts them beside the columns they add up. What ties it together is the state
 * column: nearly every total first asks whether a row is carried, equipped or attuned. Totals,
 * rolls and summaries name columns by plain strings, so a renamed column has to be renamed in all
 * of them.
 */
import type { Entry } from '../entry.ts'
import { KINDS } from '../gear.ts'
import { ABILITIES, ABILITY_NAMES } from '../words.ts'
import {
  DAMAGE_TYPE,
  DESCRIPTION,
  dice,
  number,
  QUANTITY,
  SAVE,
  SAVES,
  select,
  text,
  tick,
} from './columns.ts'

/**
 * These four constants serve both as the choices of the state column and as the conditions of the
 * totals, so a new wording reaches both at once.
 */
const CARRIED = 'Carried'
const EQUIPPED = 'Equipped'
const ATTUNED = 'Attuned'
/**
 * Attuned counts as worn too: a row holds one state at a time, so an attuned ring would drop out
 * of the worn totals if only Equipped were listed.
 */
const WORN = [EQUIPPED, ATTUNED]

/** A total over the things that are worn; magic that asks for it counts once it is attuned. */
function worn(name: string, column: string, more: Record<string, unknown> = {}): Entry {
  // What the caller passes in more is spread last, so it can add a combine or where, or replace
  // any field set here.
  return { key: name, name, column, when: 'state', is: WORN, ...more }
}
/**
 * Looks at the state alone. Whether the item needs attunement at all is tested only where a caller
 * adds a where on attunes, as attunedAc does.
 */
function attuned(name: string, column: string, more: Record<string, unknown> = {}): Entry {
  return { key: name, name, column, when: 'state', is: ATTUNED, ...more }
}

/** Whether one certain thing is in use, for what no column says. */
function has(name: string, ref: string, is: readonly string[]): Entry {
  // Finds the thing by its catalog key in ref, which has to match the key that the catalog entry
  // was made with. With combine 'any', two copies still give one yes.
  return { key: name, name, ref, combine: 'any', when: 'state', is }
}

/** How many things raise each ability by 2. */
function raising(): Entry[] {
  // Counts rows rather than adding a column, so the column that attuned() sets is blanked by the
  // later spread. Two attuned items that raise Strength give a count of 2, not 4; whoever reads
  // the total has to turn the count into points.
  return ABILITIES.map((key) =>
    attuned(`${key}Plus`, 'raises', {
      column: undefined,
      combine: 'count',
      where: { raises: ABILITY_NAMES[key] },
    }),
  )
}

/**
 * Armor Class comes in parts that never count one item twice. A shield with acPlus 3 that needs
 * attunement gives 2 through plainShieldAc while it is Equipped, and 3 through attunedAc once it
 * is Attuned. Its state can't be both, and the ac total leaves it out because of attunes.
 */
function totals(): Record<string, unknown>[] {
  // Bonuses add up, while values that replace something take the best or the strictest: of two
  // worn armors the higher armorBase counts, and the lower dexCap. The default of 99 loses to any
  // smaller cap. Weight is the one total that includes Carried; things left behind weigh nothing.
  const totals: Entry[] = [
    worn('armorBase', 'armorBase', { combine: 'max' }),
    worn('dexCap', 'dexCap', { combine: 'min', default: 99 }),
    worn('heavy', 'heavy', { combine: 'any' }),
    worn('strengthNeeded', 'strengthNeeded', { combine: 'max' }),
    worn('shields', 'shield'),
    worn('ac', 'acPlus', { where: { attunes: false } }),
    attuned('attunedAc', 'acPlus', { where: { attunes: true } }),
    // A shield whose magic isn't attuned still protects like an ordinary one.
    {
      key: 'plainShieldAc',
      name: 'plainShieldAc',
      value: 2,
      when: 'state',
      is: [EQUIPPED],
      where: { attunes: true, shield: true },
    },
    attuned('bareAc', 'bareAcPlus'),
    attuned('bareAcBase', 'bareAcBase', { combine: 'max' }),
    attuned('saves', 'savePlus'),
    attuned('spellAttack', 'spellPlus'),
    attuned('spellDc', 'spellDcPlus'),
    attuned('strSet', 'strSet', { combine: 'max' }),
    attuned('conSet', 'conSet', { combine: 'max' }),
    attuned('intSet', 'intSet', { combine: 'max' }),
    ...raising(),
    has('prof', 'magicIounStoneMastery', [ATTUNED]),
    has('checks', 'magicStoneOfGoodLuckLuckstone', [ATTUNED]),
    has('berserkerAxe', 'magicBerserkerAxe', [ATTUNED]),
    has('bracersOfArchery', 'magicBracersOfArchery', [ATTUNED]),
    has('stridingBoots', 'magicBootsOfStridingAndSpringing', [ATTUNED]),
    has('dwarvenBelt', 'magicBeltOfDwarvenkind', [ATTUNED]),
    has('robeOfEyes', 'magicRobeOfEyes', [ATTUNED]),
    has('gogglesOfNight', 'magicGogglesOfNight', WORN),
    { key: 'attuned', name: 'attuned', combine: 'count', when: 'state', is: ATTUNED },
    {
      key: 'weight',
      name: 'weight',
      column: 'weight',
      multiplyBy: 'quantity',
      when: 'state',
      is: [CARRIED, ...WORN],
    },
  ]
  // Each key only repeats the name, so it is dropped here and the finished totals go by name
  // alone.
  return totals.map(({ key: _key, ...total }) => total)
}

export function gearList(): Entry {
  // A long rest lists both kinds of recharge, so it also refills what a Short Rest would; a short
  // rest refills only rows marked 'Short Rest'. Drinking and throwing use up quantity, whereas
  // charges have their own counter and a separate roll for those that come back at dawn.
  return {
    key: 'gear',
    name: 'Items',
    catalog: 'gear',
    maxRows: 200,
    columns: [
      text('name', 'Name'),
      QUANTITY,
      select('state', 'Where it is', [CARRIED, ...WORN, 'Left behind']),
      { ...select('kind', 'Kind', KINDS), default: 'Equipment' },
      number('weight', 'Pounds', { min: 0 }),
      text('cost', 'Price'),
      text('rarity', 'Rarity'),
      tick('attunes', 'Needs attunement'),
      number('armorBase', 'Armor Class'),
      number('dexCap', 'Most Dexterity it lets count', { default: 99 }),
      tick('heavy', 'Heavy armor'),
      number('strengthNeeded', 'Strength it needs'),
      tick('shield', 'Shield'),
      number('acPlus', 'Adds to Armor Class'),
      number('bareAcPlus', 'Adds to Armor Class without armor'),
      number('bareAcBase', 'Armor Class without armor'),
      number('savePlus', 'Adds to saves'),
      number('spellPlus', 'Adds to spell attacks'),
      number('spellDcPlus', 'Adds to the spell save DC'),
      number('strSet', 'Strength becomes'),
      number('conSet', 'Constitution becomes'),
      number('intSet', 'Intelligence becomes'),
      select('raises', 'Raises by 2, up to 20', SAVES),
      dice('healing', 'Healing'),
      dice('damage', 'Damage'),
      DAMAGE_TYPE,
      SAVE,
      number('charges', 'Charges left', { min: 0 }),
      number('chargesMax', 'Charges', { min: 0 }),
      dice('regains', 'Charges back at dawn'),
      select('recharges', 'All charges back after', ['', 'Short Rest', 'Long Rest']),
      DESCRIPTION,
    ],
    rolls: [
      {
        key: 'heal',
        name: 'Drink',
        formula: '{healing}',
        modes: false,
        heal: true,
        consumes: { column: 'quantity' },
      },
      {
        key: 'throw',
        name: 'Throw',
        formula: '{damage}',
        modes: false,
        damage: true,
        save: 'save',
        saveDC: 'throwDc',
        consumes: { column: 'quantity' },
        suffix: 'damageType',
      },
      { key: 'regain', name: 'Charges at dawn', formula: '{regains}', modes: false },
    ],
    provides: totals(),
    recharge: {
      column: 'charges',
      max: 'chargesMax',
      when: 'recharges',
      short: ['Short Rest'],
      long: ['Short Rest', 'Long Rest'],
    },
    quickToggle: 'state',
    sortBy: ['name'],
    groupBy: 'kind',
    groupOther: 'Other',
    counter: { column: 'charges', max: 'chargesMax', name: 'charges' },
    summary: [
      { column: 'quantity', prefix: '×', skip: 1 },
      { column: 'weight', suffix: ' lb', skip: 0 },
      { column: 'rarity' },
    ],
    picker: ['cost', 'rarity'],
    filters: [
      { key: 'kind', name: 'Kinds' },
      { key: 'rarity', name: 'Rarities' },
    ],
    variants: {
      prop: 'rarity',
      name: 'magic items',
      hint: 'Potions, rings, wands and the like. Ask your GM before you take one.',
    },
    cardSkip: ['kind', 'dexCap', 'heavy', 'strengthNeeded', 'shield', 'charges', 'recharges'],
    detail: ['description'],
  }
}
