// What a spell's buttons roll. Most follow from the facts; the spells below deal part of their damage at
// another time or without the save, and would roll wrongly if their first dice were simply taken.
import type { Damage, SpellFact } from './facts.ts'
import { abilityName, capital } from './words.ts'

/** The columns of the spell list that its rolls read. */
export interface SpellRolls {
  attackRoll?: boolean
  /** The attack is a ranged one. */
  ranged?: boolean
  damage?: string | undefined
  damageType?: string | undefined
  /** Adds the spellcasting modifier to the damage. */
  damageMod?: boolean
  /** A cantrip whose dice grow at levels 5, 11 and 17. */
  grows?: boolean
  /** Dice, and a flat number, for each slot level above the spell's own. */
  upcast?: string | undefined
  flatUp?: number
  save?: string | undefined
  halfOnSave?: boolean
  /** Dice of another type that come with the first, under the same save. */
  second?: string
  secondType?: string
  secondUpcast?: string
  /** Damage that comes later, or without the first save. */
  later?: string
  /** Its type, where the first damage has another. */
  laterType?: string
  laterMod?: boolean
  laterUpcast?: string
  laterSave?: string
  laterNote?: string
  healing?: string | undefined
  healMod?: boolean
  healUpcast?: string | undefined
  /** A die that is neither damage nor healing. */
  other?: string
  otherNote?: string
}

const NO_DAMAGE: SpellRolls = { damage: undefined, damageType: undefined, upcast: undefined }

/** Damage that the save has no part in: the save alone, and the dice on a button of their own. */
function apart(later: string, laterNote: string, laterUpcast?: string): SpellRolls {
  const rolls = { damage: undefined, upcast: undefined, later, laterNote }
  return laterUpcast ? { ...rolls, laterUpcast } : rolls
}

const CORRECTED: Record<string, SpellRolls> = {
  'acid-arrow': { later: '2d4', laterUpcast: '1d4', laterNote: 'next turn' },
  'alter-self': { attackRoll: true, damageMod: true },
  'arcane-hand': {
    upcast: '2d8',
    later: '4d6',
    laterMod: true,
    laterUpcast: '2d6',
    laterType: 'Bludgeoning',
    laterNote: 'crushed in the fist',
  },
  bane: { other: '1d4', otherNote: 'off attacks and saves' },
  'bestow-curse': apart('1d8', 'with each of your hits'),
  bless: { other: '1d4', otherNote: 'on attacks and saves' },
  blink: { other: '1d6', otherNote: '4 or more: gone' },
  confusion: { other: '1d10', otherNote: 'what it does' },
  'conjure-elemental': { later: '4d8', laterSave: 'Dexterity', laterNote: 'each turn' },
  'conjure-minor-elementals': apart('2d8', 'with each of your hits', '1d8'),
  'contact-other-plane': { ...NO_DAMAGE, other: '6d6', otherNote: 'psychic, if you fail' },
  'dimension-door': NO_DAMAGE,
  'divine-favor': NO_DAMAGE,
  earthquake: {
    ...apart('12d6', 'under a collapse'),
    laterSave: 'Dexterity',
  },
  'enlarge-reduce': { other: '1d4', otherNote: 'on or off its damage' },
  'ensnaring-strike': apart('1d6', 'each turn', '1d6'),
  'false-life': { other: '2d4+4', otherNote: 'temporary HP' },
  'flame-strike': { second: '5d6', secondType: 'Radiant', secondUpcast: '1d6' },
  'gaseous-form': { save: undefined },
  geas: apart('5d10', 'for disobeying'),
  guidance: { other: '1d4', otherNote: 'on the check' },
  'heat-metal': apart('2d8', 'each turn', '1d8'),
  heal: { flatUp: 10 },
  'heroes-feast': { other: '2d10', otherNote: 'more hit points' },
  hex: NO_DAMAGE,
  'hunters-mark': NO_DAMAGE,
  'ice-knife': {
    upcast: undefined,
    save: undefined,
    later: '2d6',
    laterUpcast: '1d6',
    laterSave: 'Dexterity',
    laterType: 'Cold',
    laterNote: 'cold, within 5 ft',
  },
  'ice-storm': { second: '4d6', secondType: 'Cold' },
  'magic-missile': {
    damage: '3d4+3',
    upcast: '1d4',
    flatUp: 1,
    later: '1d4+1',
    laterNote: 'a single dart',
  },
  'mass-heal': { healing: undefined },
  'meld-into-stone': NO_DAMAGE,
  'meteor-swarm': { second: '20d6', secondType: 'Bludgeoning' },
  'mirror-image': { other: '1d6', otherNote: '3 or more: an image is hit' },
  'phantasmal-force': apart('2d8', 'each turn'),
  'prismatic-spray': { halfOnSave: true, other: '1d8', otherNote: 'which ray' },
  'prismatic-wall': { halfOnSave: true },
  'ray-of-enfeeblement': { other: '1d8', otherNote: 'off its damage' },
  resistance: { other: '1d4', otherNote: 'off the damage' },
  'searing-smite': { save: undefined },
  shillelagh: NO_DAMAGE,
  'storm-of-vengeance': {
    later: '10d6',
    laterSave: 'Dexterity',
    laterType: 'Lightning',
    laterNote: 'lightning, turn 3',
  },
  symbol: { save: 'Constitution' },
  teleport: NO_DAMAGE,
  'time-stop': { other: '1d4+1', otherNote: 'turns' },
  tsunami: { later: '5d10', laterSave: 'Strength', laterNote: 'next round' },
  'vitriolic-sphere': { later: '5d4', laterNote: 'next turn' },
  'wall-of-ice': {
    upcast: '2d6',
    later: '5d6',
    laterUpcast: '1d6',
    laterSave: 'Constitution',
    laterNote: 'freezing air',
  },
  'wall-of-thorns': {
    later: '7d8',
    laterUpcast: '1d8',
    laterSave: 'Dexterity',
    laterType: 'Slashing',
    laterNote: 'passing through',
  },
  web: apart('2d4', 'in the burning web'),
  weird: { later: '5d10', laterSave: 'Wisdom', laterNote: 'each turn' },
  wish: NO_DAMAGE,
}

const MOD = '+mod'

function damageType(damage: Damage | undefined): string | undefined {
  return damage?.type && capital(damage.type)
}

/** Dice that heal: "2d8+mod" and "70" do, "all (revived)" and "half the damage dealt" don't. */
function healingDice(text: string | undefined): string | undefined {
  return /^[\dd+]+/.exec(text?.replace(MOD, '') ?? '')?.[0]
}

export function spellRolls(of: SpellFact): SpellRolls {
  const damage = of.damage?.[0]
  const healing = healingDice(of.healing)
  return {
    attackRoll: Boolean(of.attack),
    ranged: of.attack === 'ranged',
    damage: damage?.dice.replace(MOD, ''),
    damageType: damageType(damage),
    damageMod: Boolean(damage?.dice.endsWith(MOD)),
    grows: Boolean(of.damageAtCharacterLevel),
    upcast: of.damagePerSlotLevel,
    save: of.save && abilityName(of.save),
    halfOnSave: of.saveSuccess === 'half damage',
    healing,
    healMod: Boolean(healing && of.healing?.endsWith(MOD)),
    healUpcast: healing && of.healingPerSlotLevel,
    ...CORRECTED[of.key],
  }
}
