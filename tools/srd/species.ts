// Species and their lineages. The builder offers the lineages, each of which brings its species along.
import { SPECIES_BLURBS } from './blurbs.ts'
import { type Entry, entry } from './entry.ts'
import type { Facts, LineageFact, SpeciesFact } from './facts.ts'
import { costOf } from './features.ts'
import { capital, keyOf, listed } from './words.ts'

/** Species traits that are numbers on the sheet. */
const NUMBERS: Record<string, Record<string, unknown>> = {
  dragonborn: { ancestryUses: true, giftLevel: 5 },
  dwarf: { ancestryUses: true, hpPerLevel: 1, resistances: ['Poison'] },
  elf: { lineageSpells: true },
  gnome: { ancestryUses: true },
  goliath: { ancestryUses: true, giftLevel: 5, carryTimes: 2 },
  human: { human: true },
  orc: { orc: true, giftLevel: 1 },
  tiefling: { lineageSpells: true },
}

/** The trait that only says that there are lineages; the lineage's own trait takes its place. */
const LINEAGE_TRAITS = [
  'Draconic Ancestry',
  'Elven Lineage',
  'Gnomish Lineage',
  'Giant Ancestry',
  'Fiendish Legacy',
]

const TRAIT_POOLS: Record<string, string> = {
  'Breath Weapon': 'ancestryUses',
  Stonecunning: 'ancestryUses',
  'Adrenaline Rush': 'adrenalineRush',
  'Draconic Flight': 'greatGift',
  'Large Form': 'greatGift',
  'Relentless Endurance': 'greatGift',
}

const TRAIT_COSTS: Record<string, string> = {
  'Breath Weapon': 'In place of an attack',
  'Adrenaline Rush': 'Bonus Action',
  'Relentless Endurance': 'Free',
  Luck: 'Free',
}

export function species(facts: Facts): Entry[] {
  return facts.species.map((of) =>
    entry({
      key: of.key,
      name: of.name,
      description: SPECIES_BLURBS[of.key],
      size: listed(of.sizes.map(capital), 'or'),
      speed: of.speed,
      darkvision: of.darkvision || undefined,
      vision: of.darkvision ? { darkvision: of.darkvision } : undefined,
      ...NUMBERS[of.key],
    }),
  )
}

function lineageKey(of: SpeciesFact, lineage: LineageFact): string {
  return lineage.name === of.name ? of.key : keyOf(`${of.key} ${lineage.name}`)
}

function lineageName(of: SpeciesFact, lineage: LineageFact): string {
  if (lineage.name.includes(of.name)) return lineage.name
  const kind = lineage.damageType ?? lineage.resistance
  return kind ? `${lineage.name} ${of.name}` : `${of.name} (${lineage.name})`
}

/** What a lineage gives, in the words of its line on the card and in the list of traits. */
function lineageText(lineage: LineageFact): string {
  const { damageType, resistance, level1, level3Spell, level5Spell } = lineage
  return [
    damageType && `Breathes ${damageType} and resists it.`,
    resistance && `Resists ${resistance}.`,
    level1 && `${level1}.`,
    level3Spell &&
      level5Spell &&
      `${level3Spell} from level 3 and ${level5Spell} from level 5, each free once per Long Rest.`,
  ]
    .filter(Boolean)
    .join(' ')
}

function lineageEntry(of: SpeciesFact, lineage: LineageFact): Entry {
  const darkvision = Number(/Darkvision (\d+)/.exec(lineage.level1 ?? '')?.[1] ?? 0)
  const speed = Number(/Speed (\d+)/.exec(lineage.level1 ?? '')?.[1] ?? of.speed)
  const resisted = lineage.damageType ?? lineage.resistance
  return entry({
    key: lineageKey(of, lineage),
    name: lineageName(of, lineage),
    description: `${SPECIES_BLURBS[of.key]} ${lineageText(lineage)}`,
    speed: Math.max(speed, of.speed),
    moreSpeed: speed - of.speed || undefined,
    sight: darkvision || of.darkvision || undefined,
    darkvision: darkvision || undefined,
    vision: darkvision ? { darkvision } : undefined,
    resistances: resisted ? [capital(resisted)] : undefined,
    defaults: { fields: { species: of.key } },
  })
}

/** Species without lineages come first, so that the first cards aren't ten kinds of dragon. */
export function lineages(facts: Facts): Entry[] {
  const plain = facts.species.filter((of) => !of.lineages)
  const rich = facts.species.filter((of) => of.lineages)
  rich.sort((a, b) => (a.lineages?.length ?? 0) - (b.lineages?.length ?? 0))
  return [
    ...plain.map((of) => lineageEntry(of, { name: of.name })),
    ...rich.flatMap((of) => (of.lineages ?? []).map((lineage) => lineageEntry(of, lineage))),
  ]
}

function speciesTraits(of: SpeciesFact): Entry[] {
  return of.traits
    .filter((trait) => !(of.lineages && LINEAGE_TRAITS.includes(trait.name)))
    .map((trait) => {
      const { actionType, text } = costOf(trait.name, trait.summary)
      return entry({
        key: keyOf(`${of.key} ${trait.name}`),
        name: trait.name,
        group: of.name,
        species: of.key,
        level: trait.level,
        actionType: TRAIT_COSTS[trait.name] ?? actionType,
        resource: TRAIT_POOLS[trait.name],
        description: text,
      })
    })
}

function lineageTrait(of: SpeciesFact, lineage: LineageFact): Entry {
  const { actionType, text } = costOf(lineage.name, lineageText(lineage))
  const boon = of.key === 'goliath' || /proficiency-bonus times/.test(text)
  return entry({
    key: keyOf(`lineage ${of.key} ${lineage.name}`),
    name: lineage.name,
    group: of.name,
    species: of.key,
    lineage: lineageKey(of, lineage),
    level: 1,
    actionType,
    resource: boon ? 'ancestryUses' : lineage.level3Spell && 'lineageSpells',
    description: text,
  })
}

export function speciesAndLineageTraits(facts: Facts): Entry[] {
  return facts.species.flatMap((of) => [
    ...speciesTraits(of),
    ...(of.lineages ?? []).map((lineage) => lineageTrait(of, lineage)),
  ])
}
