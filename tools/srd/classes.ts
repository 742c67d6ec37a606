// The classes a character chooses from, with the numbers and flags that formulas read as "class.NAME".
import { CLASS_BLURBS } from './blurbs.ts'
import { type Entry, entry } from './entry.ts'
import type { ClassFact, Equipment, Facts } from './facts.ts'
import { ABILITY_NAMES, keyOf, listed } from './words.ts'

export function equipmentText(options: readonly Equipment[]): string {
  return options
    .map(({ option, items, gp }) => `${option}: ${[...items, `${gp} GP`].join(', ')}`)
    .join(' — or ')
}

/** Classes whose weapon masteries stay at two and so have no column of their own. */
function steadyMasteries(of: ClassFact): number | undefined {
  const has = of.features.some((feature) => feature.name === 'Weapon Mastery')
  return has && of.levels[0]?.weaponMastery === undefined ? 2 : undefined
}

function featLevels(of: ClassFact): number[] {
  return of.levels
    .filter((row) => row.features.includes('Ability Score Improvement'))
    .map((row) => row.level)
}

/** Martial weapons that a class is trained with: all, or those of some properties. Everybody knows simple ones. */
function weaponFlags({ weaponTraining }: ClassFact): Record<string, boolean> {
  const only = / that have the (.+) propert/.exec(weaponTraining)?.[1]
  return {
    martial: weaponTraining.includes('Martial') && !only,
    martialLight: Boolean(only?.includes('Light')),
    martialFinesse: Boolean(only?.includes('Finesse')),
  }
}

function skillText({ choose, from }: ClassFact['skillChoices'], skills: number): string {
  return from.length === skills ? `Any ${choose}` : `${choose} of ${listed(from)}`
}

/** The levels with a feat that every class has; the others stand on the class as `featToo` and `featLast`. */
export function sharedFeatLevels(classes: readonly ClassFact[]): number[] {
  const [first, ...rest] = classes.map(featLevels)
  return (first ?? []).filter((level) => rest.every((levels) => levels.includes(level)))
}

export function classes(facts: Facts): Entry[] {
  const shared = sharedFeatLevels(facts.classes)
  return facts.classes.map((of) => {
    const [featToo, featLast, ...more] = featLevels(of).filter((level) => !shared.includes(level))
    if (more.length) throw new Error(`${of.name} has more feat levels than the pack can hold`)
    const caster = of.spellcastingAbility
    return entry({
      key: of.key,
      name: of.name,
      description: CLASS_BLURBS[of.key],
      hitDie: of.hitDie,
      primary: listed(
        of.primaryAbilities.map((key) => ABILITY_NAMES[key]),
        of.primaryAbilityRule === 'any' ? 'or' : 'and',
      ),
      saves: listed(of.saves.map((key) => ABILITY_NAMES[key])),
      magic: caster && ABILITY_NAMES[caster],
      [of.key]: true,
      ...Object.fromEntries(of.saves.map((key) => [`${key}Save`, true])),
      casts: Boolean(caster),
      castsWithInt: caster === 'int',
      castsWithWis: caster === 'wis',
      castsWithCha: caster === 'cha',
      fullCaster: of.casterType === 'full',
      halfCaster: of.casterType === 'half',
      ...weaponFlags(of),
      masteries: steadyMasteries(of),
      featToo,
      featLast,
      styleLevel: of.features.find((feature) => feature.name === 'Fighting Style')?.level,
      skillCount: of.skillChoices.choose,
      skills: of.skillChoices.from.map(keyOf),
      learns: skillText(of.skillChoices, facts.skills.length),
      weapons: of.weaponTraining,
      armor: of.armorTraining,
      tools: of.toolTraining,
      equipment: equipmentText(of.startingEquipment),
      begins: of.levels[0]?.features.join(', '),
    })
  })
}
