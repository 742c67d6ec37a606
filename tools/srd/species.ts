// Species and their lineages. The builder offers the lineages, each of which brings its species along.
import { SPECIES_BLURBS } from './blurbs.ts'
import { type Entry, entry } from './entry.ts'
import type { Facts, LineageFact, SpeciesFact } from './facts.ts'
import { featureLine } from './feature-line.ts'
import { SPECIES as NOTES } from './notes/species.ts'
import { capital, keyOf, listed } from './words.ts'

/** Species traits that are numbers on the sheet. */
const NUMBERS: Record<string, Record<string, unknown>> = {
  dragonborn: { ancestryUses: true, giftLevel: 5 },
  dwarf: { ancestryUses: true, hpPerLevel: 1, resistances: ['Poison'] },
  elf: { lineageSpells: true },
  goliath: { ancestryUses: true, giftLevel: 5, carryTimes: 2 },
  human: { human: true },
  orc: { orc: true, giftLevel: 1 },
  tiefling: { lineageSpells: true, cantrips: 1 },
}

/** What a lineage brings from the start, and how many of its gifts are cantrips. */
const GIFTS: Record<string, { text: string; cantrips: number }> = {
  Drow: { text: 'See 120 ft in the dark, and know Dancing Lights.', cantrips: 1 },
  'High Elf': {
    text: 'Know Prestidigitation, or after a Long Rest another Wizard cantrip in its place.',
    cantrips: 1,
  },
  'Wood Elf': { text: 'Speed 35 ft, and know Druidcraft.', cantrips: 1 },
  'Forest Gnome': {
    text: 'Know Minor Illusion. Cast Speak with Animals without a slot, as often a day as your proficiency bonus.',
    cantrips: 1,
  },
  'Rock Gnome': {
    text: 'Know Mending and Prestidigitation. Build up to three Tiny clockwork devices (AC 5, 1 HP, 8 hours), each with one effect of Prestidigitation.',
    cantrips: 2,
  },
  Abyssal: { text: 'Know Poison Spray.', cantrips: 1 },
  Chthonic: { text: 'Know Chill Touch.', cantrips: 1 },
  Infernal: { text: 'Know Fire Bolt.', cantrips: 1 },
}

/** The only gnome with a gift that is counted. */
const FOREST_GNOME = 'Forest Gnome'

/** What the line of a lineage is called, where its bare name would say little. */
const GIFT_NAMES: Record<string, string> = {
  dragonborn: 'ancestry',
  elf: 'lineage',
  gnome: 'lineage',
  tiefling: 'legacy',
}

/** Traits that say only that there are lineages, or what a number of the sheet says already. */
const TOLD_ELSEWHERE = [
  'Darkvision',
  'Draconic Ancestry',
  'Damage Resistance',
  'Elven Lineage',
  'Gnomish Lineage',
  'Giant Ancestry',
  'Fiendish Legacy',
]

/**
 * NUMBERS is spread last, so its values win over the ones above, and a species missing from it
 * adds nothing. A darkvision of 0 becomes undefined in both fields instead of a range of 0 ft.
 */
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

/**
 * lineages() passes a species without lineages as a lineage of its own name, and that one keeps
 * the plain species key. Drow is built from 'elf Drow'. lineageTrait() calls this too, so that its
 * lineage field matches the key of the lineage's entry.
 */
function lineageKey(of: SpeciesFact, lineage: LineageFact): string {
  return lineage.name === of.name ? of.key : keyOf(`${of.key} ${lineage.name}`)
}

function lineageName(of: SpeciesFact, lineage: LineageFact): string {
  // Drow stays Drow, and Rock Gnome has its species in it already.
  if (of.key === 'elf' || lineage.name.includes(of.name)) return lineage.name
  // Infernal, given a resistance, becomes 'Infernal Tiefling'. A lineage with neither field goes
  // in brackets behind its species.
  const kind = lineage.damageType ?? lineage.resistance
  return kind ? `${lineage.name} ${of.name}` : `${of.name} (${lineage.name})`
}

/** What a lineage gives, in the words of its line on the card and in the list of traits. */
function lineageText(lineage: LineageFact): string {
  const { damageType, resistance, level1, level3Spell, level5Spell } = lineage
  // Parts that don't apply are falsy and filtered out, so a species standing in as its own lineage
  // gets an empty text. A text in GIFTS replaces level1 instead of adding to it, and the last
  // sentence needs both spells.
  return [
    damageType && `Breathes ${damageType} and resists it.`,
    resistance && `Resists ${resistance}.`,
    GIFTS[lineage.name]?.text ?? (level1 && `${level1}.`),
    level3Spell &&
      level5Spell &&
      `${level3Spell} from level 3 and ${level5Spell} from level 5, each free once per Long Rest.`,
  ]
    .filter(Boolean)
    .join(' ')
}

function lineageEntry(of: SpeciesFact, lineage: LineageFact): Entry {
  // Read out of the prose of level1: 'Darkvision 120' gives 120, and no match gives 0, which
  // leaves the fields below undefined. Facts worded differently would be passed over without an
  // error.
  const darkvision = Number(/Darkvision (\d+)/.exec(lineage.level1 ?? '')?.[1] ?? 0)
  const speed = Number(/Speed (\d+)/.exec(lineage.level1 ?? '')?.[1] ?? of.speed)
  const resisted = lineage.damageType ?? lineage.resistance
  // sight is the range that holds in the end; darkvision and vision are set only when the lineage
  // brings its own. With a species Speed of 30 and 'Speed 35' in level1, speed is 35 and moreSpeed
  // 5. defaults is how a lineage brings its species along.
  return entry({
    key: lineageKey(of, lineage),
    name: lineageName(of, lineage),
    description: `${SPECIES_BLURBS[of.key]} ${lineageText(lineage)}`.trim(),
    speed: Math.max(speed, of.speed),
    moreSpeed: speed - of.speed || undefined,
    sight: darkvision || of.darkvision || undefined,
    darkvision: darkvision || undefined,
    vision: darkvision ? { darkvision } : undefined,
    resistances: resisted ? [capital(resisted)] : undefined,
    cantrips: GIFTS[lineage.name]?.cantrips,
    ancestryUses: lineage.name === FOREST_GNOME,
    defaults: { fields: { species: of.key } },
  })
}

/** Species without lineages come first, so that the first cards aren't ten kinds of dragon. */
export function lineages(facts: Facts): Entry[] {
  const plain = facts.species.filter((of) => !of.lineages)
  const rich = facts.species.filter((of) => of.lineages)
  // filter() made a new array, so sorting in place leaves the facts in their order. Counts of 10,
  // 3 and 6 come out as 3, 6 and 10.
  rich.sort((a, b) => (a.lineages?.length ?? 0) - (b.lineages?.length ?? 0))
  return [
    ...plain.map((of) => lineageEntry(of, { name: of.name })),
    ...rich.flatMap((of) => (of.lineages ?? []).map((lineage) => lineageEntry(of, lineage))),
  ]
}

function speciesTraits(of: SpeciesFact): Entry[] {
  return of.traits
    .filter((trait) => !TOLD_ELSEWHERE.includes(trait.name))
    .map((trait) =>
      entry({
        key: keyOf(`${of.key} ${trait.name}`),
        name: trait.name,
        group: of.name,
        species: of.key,
        level: trait.level,
        ...featureLine(trait.summary, NOTES[of.key]?.[trait.name]),
      }),
    )
}

/**
 * The key starts with 'lineage' to differ from the one lineageKey() builds from the same two
 * names.
 */
function lineageTrait(of: SpeciesFact, lineage: LineageFact): Entry {
  const line = featureLine(lineageText(lineage), NOTES[of.key]?.[lineage.name])
  const boon = of.key === 'goliath' || lineage.name === FOREST_GNOME
  // resource stands after the spread, so it replaces one from the line even when it is undefined.
  // Goliath has no word in GIFT_NAMES, so its lines keep the bare name, the form withDice()
  // compares.
  return entry({
    key: keyOf(`lineage ${of.key} ${lineage.name}`),
    name: [lineage.name, GIFT_NAMES[of.key]].filter(Boolean).join(' '),
    group: of.name,
    species: of.key,
    lineage: lineageKey(of, lineage),
    level: 1,
    ...line,
    resource: boon ? 'ancestryUses' : lineage.level3Spell && 'lineageSpells',
  })
}

export function speciesAndLineageTraits(facts: Facts): Entry[] {
  // Keeps the order of the facts, unlike lineages(), and adds no lineage line for a species
  // without any.
  return facts.species.flatMap((of) => [
    ...speciesTraits(of),
    ...(of.lineages ?? []).map((lineage) => lineageTrait(of, lineage)),
  ])
}
