// What can hang on a weapon: its mastery, and the magic that makes it hit harder.
import { type Entry, entry } from './entry.ts'
import type { Facts, MagicItemFact } from './facts.ts'
import { capital, keyOf, signed } from './words.ts'

/** When a magic weapon's extra dice count; those not named here always do. */
const DICE_WHEN: Record<string, string> = {
  'Dragon Slayer': 'vs Dragons',
  'Giant Slayer': 'vs Giants',
  'Holy Avenger': 'vs Fiends and Undead',
  'Mace of Disruption': 'vs Fiends and Undead',
  'Mace of Smiting': 'on a critical hit',
  'Dwarven Thrower': 'thrown',
  'Staff of Striking': 'for 1 charge',
  'Staff of Withering': 'for 1 charge',
  'Staff of Thunder and Lightning': 'lightning strike',
  'Sun Blade': 'vs Undead',
  'Sword of Life Stealing': 'on a critical hit',
  'Sword of Sharpness': 'on a critical hit',
  'Vorpal Sword': 'on a natural 20',
  'Flame Tongue': 'burning',
  Oathbow: 'vs your sworn enemy',
  'Rod of Lordly Might': 'as a burning blade',
  'Ammunition of Slaying': 'vs its creature type',
}

/** Extra dice that the facts tell only in words, or give the weapon's own type. */
const DICE: Record<string, string> = {
  'Dragon Slayer': '3d6',
  'Giant Slayer': '2d6',
  'Vicious Weapon': '2d6',
}

function masteries(facts: Facts): Entry[] {
  return facts.weaponMasteries.map((of) => ({
    key: keyOf(of.key),
    group: 'Mastery',
    name: of.name,
    description: of.summary,
  }))
}

export const THROWN = 'thrown'

/** A melee weapon that leaves the hand: a ranged attack, with the ability that it is swung with. */
function thrown(): Entry {
  return {
    key: THROWN,
    group: 'Attack',
    name: 'Thrown',
    description: 'On while you throw it: the attack then counts as a ranged one.',
    set: { ranged: true },
  }
}

function plain(): Entry[] {
  const bonuses = [1, 2, 3].map((bonus) => ({
    key: `magic${bonus}`,
    group: 'Magic weapon',
    name: `${signed(bonus)} weapon`,
    attack: bonus,
    damage: bonus,
  }))
  return [
    ...bonuses,
    {
      key: 'silvered',
      group: 'Magic weapon',
      name: 'Silvered',
      description: 'Coated with silver.',
    },
  ]
}

function magicWeapon(of: MagicItemFact): Entry {
  const extra = of.extraDamage?.[0]
  const dice = extra?.dice ?? DICE[of.name]
  return entry({
    key: keyOf(of.key),
    group: 'Named magic weapon',
    name: of.name,
    description: of.summary,
    attack: of.attackAndDamageBonus,
    damage: of.attackAndDamageBonus,
    dice,
    damageType: extra && capital(extra.type),
    diceWhen: dice && DICE_WHEN[of.name],
  })
}

/** A magic weapon is an ordinary one that wears its magic, so that any sword can be a Flame Tongue. */
export function weaponTags(facts: Facts): Entry[] {
  const named = facts.magicItems.filter(
    (of) =>
      (of.type === 'weapon' && !of.variants) ||
      (['staff', 'rod'].includes(of.type) && (of.attackAndDamageBonus || of.extraDamage)),
  )
  return [...masteries(facts), thrown(), ...plain(), ...named.map(magicWeapon)]
}
