// Weapons as the character's list of attacks takes them.
import { type Entry, entry } from './entry.ts'
import type { Facts, WeaponFact } from './facts.ts'
import { capital, keyOf } from './words.ts'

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

function rules(of: WeaponFact, facts: Facts): string {
  const told = of.properties
    .map((name) => facts.weaponProperties.find((known) => known.key === name.replace(' ', '-')))
    .filter((known) => known !== undefined)
    .map((known) => `${known.name}: ${known.summary}`)
  return [...told, of.notes].filter(Boolean).join(' ')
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
    monkWeapon: isMonkWeapon(of),
    usesAmmo: Boolean(of.ammunition),
    ammo: of.ammunition && 20,
    weight: of.weightLb,
    description: rules(of, facts),
    tags: [of.mastery],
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
    description:
      'Instead of dealing damage you may grapple or shove: the target makes a Strength or Dexterity save against 8 + your Strength modifier + your proficiency bonus.',
  },
  {
    key: 'martialArtsStrike',
    name: 'Martial Arts Strike',
    group: 'Unarmed',
    damage: '1d6',
    damageType: 'Bludgeoning',
    monkWeapon: true,
    description:
      "A monk's fists and feet. Change the damage dice as you grow: 1d8 at level 5, 1d10 at level 11, 1d12 at level 17.",
  },
]

export function weapons(facts: Facts): Entry[] {
  return [...facts.weapons.map((of) => weapon(of, facts)), ...UNARMED]
}
