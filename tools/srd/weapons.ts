// Weapons as the character's list of attacks takes them.
import { type Entry, entry } from './entry.ts'
import type { Facts, WeaponFact } from './facts.ts'
import { THROWN } from './weapon-tags.ts'
import { capital, keyOf, price } from './words.ts'

/** Properties that a column or a button of the row already tells. */
const TOLD_ELSEWHERE = ['ammunition', 'thrown', 'versatile']

/** What is shot, by what flies across the map. */
const SHOTS: Record<string, string> = {
  arrow: 'arrow',
  bolt: 'arrow',
  needle: 'arrow',
  bullet: 'bullet',
}

function reach(of: WeaponFact): string | undefined {
  const far = of.rangeFeet === undefined ? undefined : `${of.rangeFeet}/${of.longRangeFeet} ft`
  if (of.kind === 'ranged') return far
  if (far) return `thrown ${far}`
  return of.reachFeet === 5 ? undefined : `reach ${of.reachFeet} ft`
}

/** Monks fight with their hands, every simple melee weapon and the light martial ones. */
function isMonkWeapon(of: WeaponFact): boolean {
  return of.kind === 'melee' && (of.category === 'simple' || of.properties.includes('light'))
}

/** A dart is a ranged weapon in any case. */
function isThrown(of: WeaponFact): boolean {
  return of.kind === 'melee' && of.properties.includes('thrown')
}

const BOWS = ['longbow', 'shortbow']

function rules(of: WeaponFact, facts: Facts): string {
  const told = of.properties
    .map((name) => facts.weaponProperties.find((known) => known.key === name.replace(' ', '-')))
    .filter((known) => known !== undefined)
    .map((known) => `${known.name}: ${known.summary}`)
  return [...told, of.notes].filter(Boolean).join('\n')
}

function weapon(of: WeaponFact, facts: Facts): Entry {
  return entry({
    key: keyOf(of.key),
    name: of.name,
    group: `${capital(of.category)} ${of.kind}`,
    damage: of.damage,
    damageType: capital(of.damageType),
    twoHandDamage: of.versatileDamage,
    reach: reach(of),
    properties: of.properties
      .filter((name) => !TOLD_ELSEWHERE.includes(name))
      .map((name) => (name === 'two handed' ? 'two-handed' : name))
      .join(', '),
    finesse: of.properties.includes('finesse'),
    light: of.properties.includes('light'),
    ranged: of.kind === 'ranged',
    thrown: isThrown(of),
    martial: of.category === 'martial',
    bow: BOWS.includes(of.key),
    monkWeapon: isMonkWeapon(of),
    usesAmmo: Boolean(of.ammunition),
    ammo: of.ammunition && 20,
    weight: of.weightLb,
    cost: price(of.cost),
    description: rules(of, facts),
    // Off until somebody who has learned it ticks it, or throws the weapon.
    tags: [of.mastery, ...(isThrown(of) ? [THROWN] : [])].map((ref) => ({ ref, on: false })),
    fx: of.ammunition && SHOTS[of.ammunition],
  })
}

const UNARMED: Entry[] = [
  {
    key: 'unarmedStrike',
    name: 'Unarmed Strike',
    group: 'Unarmed',
    damage: '1',
    damageType: 'Bludgeoning',
    monkWeapon: true,
    description:
      'Instead of dealing damage you may grapple or shove: the target makes a Strength or Dexterity save against 8 + your Strength modifier (a monk may take Dexterity) + your proficiency bonus.',
  },
  {
    key: 'martialArtsStrike',
    name: 'Martial Arts Strike',
    group: 'Unarmed',
    damage: '1d6',
    damageType: 'Bludgeoning',
    monkWeapon: true,
    description: "A monk's fists and feet. The die grows with your level.",
  },
]

export function weapons(facts: Facts): Entry[] {
  return [...facts.weapons.map((of) => weapon(of, facts)), ...UNARMED]
}
