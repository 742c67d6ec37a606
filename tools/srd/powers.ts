// Class and species features that roll dice of their own. The sheet's list of features only counts uses.
import { type Entry, entry } from './entry.ts'

/**
 * One card of dice. healing, damage, breath and other are rolls of their own, so a power can fill
 * more than one, as Divine Spark and Land's Aid do.
 */
interface Power {
  name: string
  /** The class or species it belongs to. */
  owner: string
  /** The feature it is a part of, when that has another name. */
  feature?: string
  description: string
  /**
   * May be a flat number as well as dice: Survivor has '5' and names the Constitution modifier to
   * go on top.
   */
  healing?: string
  damage?: string
  /** Like damage, against the Constitution-based difficulty of a breath weapon. */
  breath?: string
  other?: string
  /**
   * Left out where the player picks the type: Divine Spark is radiant or necrotic, Breath Weapon
   * follows the ancestry.
   */
  damageType?: string
  save?: string
  halfOnSave?: boolean
  /**
   * Goes together with addsMod in the table below: this says whose modifier is meant.
   */
  ability?: string
  addsMod?: boolean
  addsLevel?: boolean
  /** Dice gained at each of up to three levels. */
  more?: string
  /**
   * Character levels in rising order, of use only beside more. Divine Spark starts at 1d8 and with
   * [7, 13, 18] reaches 2d8 at 7, 3d8 at 13 and 4d8 at 18. Land's Aid has two steps and goes from
   * 2d6 to 4d6.
   */
  steps?: [number, number?, number?]
}

/**
 * The keys become the keys of the entries, and the order here is the order powers() returns them
 * in.
 */
const POWERS: Record<string, Power> = {
  secondWind: {
    name: 'Second Wind',
    owner: 'Fighter',
    description: 'Bonus Action: you heal. Spend a use of Second Wind.',
    healing: '1d10',
    addsLevel: true,
  },
  tacticalMind: {
    name: 'Tactical Mind',
    owner: 'Fighter',
    description: 'Add this to a failed check; it costs a Second Wind only if you now succeed.',
    other: '1d10',
  },
  survivor: {
    name: 'Survivor',
    owner: 'Fighter',
    description: 'Champion, level 18: heal at the start of each turn while Bloodied.',
    healing: '5',
    ability: 'con',
    addsMod: true,
  },
  divineSpark: {
    name: 'Divine Spark',
    owner: 'Cleric',
    feature: 'Channel Divinity',
    description:
      'Action, 30 ft, one Channel Divinity: heal somebody, or burn them with radiant or necrotic light.',
    healing: '1d8',
    damage: '1d8',
    more: '1d8',
    steps: [7, 13, 18],
    save: 'Constitution',
    halfOnSave: true,
    ability: 'wis',
    addsMod: true,
  },
  landsAid: {
    name: "Land's Aid",
    owner: 'Druid',
    description:
      'Action, one Wild Shape: flowers heal one creature and thorns hurt the others in a 10-ft sphere.',
    healing: '2d6',
    damage: '2d6',
    damageType: 'Necrotic',
    more: '1d6',
    steps: [10, 14],
    save: 'Constitution',
    halfOnSave: true,
  },
  deflectAttacks: {
    name: 'Deflect Attacks',
    owner: 'Monk',
    description: 'Reaction: take this off the damage of a hit.',
    other: '1d10',
    ability: 'dex',
    addsMod: true,
    addsLevel: true,
  },
  quiveringPalm: {
    name: 'Quivering Palm',
    owner: 'Monk',
    description: 'Open Hand, level 17: end the vibrations you planted with a hit.',
    damage: '10d12',
    damageType: 'Force',
    save: 'Constitution',
    halfOnSave: true,
  },
  tireless: {
    name: 'Tireless',
    owner: 'Ranger',
    description: 'Action: gain this many temporary hit points.',
    other: '1d8',
    ability: 'wis',
    addsMod: true,
  },
  darkOnesLuck: {
    name: "Dark One's Own Luck",
    owner: 'Warlock',
    description: 'Add this to a check or save after you see the roll.',
    other: '1d10',
  },
  hurlThroughHell: {
    name: 'Hurl Through Hell',
    owner: 'Warlock',
    description:
      'With a hit: the target is gone until the end of your next turn, and hurt unless it is a Fiend.',
    damage: '8d10',
    damageType: 'Psychic',
    save: 'Charisma',
  },
  breathWeapon: {
    name: 'Breath Weapon',
    owner: 'Dragonborn',
    description:
      'In place of an attack: a 15-ft cone or a 30-ft line. Set the damage type to that of your ancestry.',
    breath: '1d10',
    more: '1d10',
    steps: [5, 11, 17],
    save: 'Dexterity',
    halfOnSave: true,
  },
  firesBurn: {
    name: "Fire's Burn",
    owner: 'Goliath',
    description: 'With a hit: more damage.',
    damage: '1d10',
    damageType: 'Fire',
  },
  frostsChill: {
    name: "Frost's Chill",
    owner: 'Goliath',
    description: 'With a hit: more damage, and Speed drops by 10 ft until your next turn.',
    damage: '1d6',
    damageType: 'Cold',
  },
  stonesEndurance: {
    name: "Stone's Endurance",
    owner: 'Goliath',
    description: 'Reaction: take this off the damage.',
    other: '1d12',
    ability: 'con',
    addsMod: true,
  },
  stormsThunder: {
    name: "Storm's Thunder",
    owner: 'Goliath',
    description: 'Reaction, when somebody within 60 ft hurts you.',
    damage: '1d8',
    damageType: 'Thunder',
  },
}

/** Features with dice of their own say where those are found. */
export function withDice(features: readonly Entry[]): Entry[] {
  // Both sides go through this one function because entries from species.ts carry the species key,
  // 'goliath', while the table says 'Goliath'.
  const owned = (owner: unknown, name: unknown) => `${owner} ${name}`.toLowerCase()
  // The default for feature reads name, so name has to be taken out before it. Divine Spark gives
  // 'cleric channel divinity'; Second Wind, without a feature, gives 'fighter second wind'.
  const rolling = new Set(
    Object.values(POWERS).map(({ owner, name, feature = name }) => owned(owner, feature)),
  )
  // A match is copied with the longer description, so the features passed in stay unchanged. An
  // entry with neither class nor species is looked up as 'undefined' and its name, and matches
  // nothing.
  return features.map((of) =>
    rolling.has(owned(of.class ?? of.species, of.name))
      ? { ...of, description: `${of.description} Add its dice from the Features tab.` }
      : of,
  )
}

export function powers(): Entry[] {
  // feature serves withDice() alone and is dropped here, while owner goes out as group.
  return Object.entries(POWERS).map(([key, { steps, owner, feature: _, ...power }]) => {
    // Without steps all three are undefined; with the two of Land's Aid only third is.
    const [first, second, third] = steps ?? []
    return entry({ key, group: owner, ...power, first, second, third })
  })
}
