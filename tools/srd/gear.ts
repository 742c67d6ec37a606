// Ordinary things: armor, equipment, tools, mounts, and a line for every weapon so that a shop can sell it.
import { type Entry, entry } from './entry.ts'
import type { ArmorFact, Facts, GearFact, WeaponFact } from './facts.ts'
import { ABILITY_NAMES, amount, capital, keyOf, price } from './words.ts'

/** What is gone once it is drunk, read or thrown. */
export const CONSUMABLE = 'Consumable'

/** What the inventory is sorted into, in the order in which it is shown. */
export const KINDS = [
  'Armor',
  'Weapon',
  'Ammunition',
  CONSUMABLE,
  'Magic item',
  'Equipment',
  'Tool',
  'Mount or vehicle',
  'Other',
]

const KIND_OF: Record<string, string> = {
  ammunition: 'Ammunition',
  "artisan's tools": 'Tool',
  'other tools': 'Tool',
  mount: 'Mount or vehicle',
  tack: 'Mount or vehicle',
  'drawn vehicle': 'Mount or vehicle',
  'waterborne vehicle': 'Mount or vehicle',
  'airborne vehicle': 'Mount or vehicle',
}

/** Things that are thrown or drunk: what they roll. */
const USES: Record<string, Record<string, unknown>> = {
  acid: { damage: '2d6', damageType: 'Acid', save: 'Dexterity', kind: CONSUMABLE },
  'alchemists-fire': { damage: '1d4', damageType: 'Fire', save: 'Dexterity', kind: CONSUMABLE },
  'holy-water': { damage: '2d8', damageType: 'Radiant', save: 'Dexterity', kind: CONSUMABLE },
  'potion-of-healing': { healing: '2d4+2', kind: CONSUMABLE },
  'spell-scroll-cantrip': { kind: CONSUMABLE },
  'spell-scroll-level-1': { kind: CONSUMABLE },
}

function armorText(of: ArmorFact): string {
  const told = [
    of.strengthRequired && `Needs Strength ${of.strengthRequired}, or Speed drops by 10 ft.`,
    of.stealthDisadvantage && 'Disadvantage on Stealth.',
    of.category === 'shield'
      ? 'Put on or off with an action.'
      : `On in ${of.donTime}, off in ${of.doffTime}.`,
  ]
  return told.filter(Boolean).join(' ')
}

function armor(of: ArmorFact): Entry {
  const shield = of.category === 'shield'
  return entry({
    key: keyOf(of.key),
    name: of.name,
    group: shield ? 'Armor' : `${capital(of.category)} armor`,
    kind: 'Armor',
    armorBase: of.baseAc,
    dexCap: shield || of.maxDexBonus === null ? undefined : of.maxDexBonus,
    heavy: of.category === 'heavy',
    strengthNeeded: of.strengthRequired ?? undefined,
    shield,
    acPlus: of.acBonus,
    weight: of.weightLb,
    cost: price(of.cost),
    description: armorText(of),
  })
}

function weapon(of: WeaponFact): Entry {
  return {
    key: keyOf(of.key),
    name: of.name,
    group: 'Weapons',
    kind: 'Weapon',
    weight: of.weightLb,
    cost: price(of.cost),
    description: 'To attack with it, add it to your weapons and take it off this list.',
  }
}

function toolText(of: GearFact): string | undefined {
  if (!of.ability) return undefined
  const uses = (of.utilize ?? []).map(({ use, dc }) => `${use} (DC ${dc})`).join(', ')
  const crafts = of.crafts ? `\nMakes: ${of.crafts.join(', ')}.` : ''
  return `${ABILITY_NAMES[of.ability]}: ${uses}.${crafts}`
}

function vehicleText(of: GearFact): string | undefined {
  if (of.carryingCapacityLb) return `Carries ${amount(of.carryingCapacityLb)} lb.`
  if (!of.speedMph) return undefined
  const travels = [
    `${of.speedMph} mph`,
    `crew ${of.crew}`,
    of.passengers && `${of.passengers} passengers`,
    of.cargoTons && `cargo ${of.cargoTons} t`,
  ]
  const threshold = of.damageThreshold ? `, damage threshold ${of.damageThreshold}` : ''
  return `${capital(travels.filter(Boolean).join(', '))}. AC ${of.ac}, HP ${of.hp}${threshold}.`
}

/** What the equipment of a class calls them all, and people search for. */
const FOCUSES: Record<string, string> = {
  'arcane focus': 'Arcane Focus',
  'druidic focus': 'Druidic Focus',
  'holy symbol': 'Holy Symbol',
}

/** "Lute (Musical Instrument)". */
function withUse(name: string, use: string): string {
  return name.includes(' (') ? name.replace(' (', ` (${use}, `) : `${name} (${use})`
}

function thing(of: GearFact): Entry[] {
  const kind = KIND_OF[of.category] ?? 'Equipment'
  const group = kind === 'Equipment' ? capital(of.category) : kind
  const focus = FOCUSES[of.category]
  // "Clothes, Traveler's" are "Traveler's Clothes".
  const name = focus ? withUse(of.name, focus) : of.name.replace(/^(.+), (.+)$/, '$2 $1')
  const description =
    of.summary ??
    toolText(of) ??
    vehicleText(of) ??
    (of.contents && `Holds: ${of.contents.join(', ')}.`) ??
    (of.storage && `Kept in a ${of.storage}.`)
  const shared = { group, kind, description, ...USES[of.key] }
  if (of.variants) {
    return of.variants.map((one) =>
      entry({
        key: keyOf(`${of.key} ${one.name}`),
        name: withUse(one.name, of.name),
        ...shared,
        weight: one.weightLb ?? undefined,
        cost: price(one.cost),
      }),
    )
  }
  return [
    entry({
      key: keyOf(of.key),
      name: of.quantity ? `${name} (${of.quantity})` : name,
      ...shared,
      weight: of.weightLb ?? undefined,
      cost: price(of.cost),
    }),
  ]
}

function provisions(facts: Facts): Entry[] {
  return facts.services
    .filter((of) => of.category === 'food and drink')
    .map((of) => ({
      key: keyOf(of.name),
      name: of.name,
      group: 'Food and drink',
      kind: 'Equipment',
      cost: price(of.cost),
    }))
}

export function ordinaryGear(facts: Facts): Entry[] {
  return [
    ...facts.armor.map(armor),
    ...facts.weapons.map(weapon),
    ...facts.gear.flatMap(thing),
    ...provisions(facts),
  ]
}
