// Every number that the sheet works out by itself.
import { byClass, byLevel, column } from './by-level.ts'
import type { Entry } from './entry.ts'
import type { Ability, ClassFact, Facts } from './facts.ts'
import { saveField } from './fields.ts'
import { ABILITIES, ABILITY_NAMES, capital } from './words.ts'

/** Each level of Exhaustion takes 2 from every d20 that is rolled. */
export const TIRED = '2 * exhaustion'

/** What a class adds to two abilities at level 20, up to 25. */
const AT_TWENTY: Partial<Record<Ability, string>> = {
  str: 'class.barbarian',
  con: 'class.barbarian',
  dex: 'class.monk',
  wis: 'class.monk',
}

/** Magic that sets an ability to a score of its own, by where the sheet reads it. */
const SET_BY_MAGIC: Partial<Record<Ability, string[]>> = {
  str: ['gear.strSet', 'magic.strSet'],
  con: ['gear.conSet'],
  int: ['gear.intSet'],
}

/** The abilities as they count: what the player wrote, with what class and magic make of it. */
function scores(): Entry[] {
  return ABILITIES.map((key) => {
    const owner = AT_TWENTY[key]
    const more = owner ? `${key} + (${owner} && level >= 20 ? 4 : 0)` : key
    const scores = [
      key,
      ...(owner ? [`min(25, ${more})`] : []),
      `min(20, ${more} + 2 * gear.${key}Plus)`,
      ...(SET_BY_MAGIC[key] ?? []),
    ]
    return {
      key: scoreKey(key),
      name: `${ABILITY_NAMES[key]}, all told`,
      formula: `max(${scores.join(', ')})`,
    }
  })
}

function scoreKey(ability: Ability): string {
  return `${ability}Score`
}

function modifiers(): Entry[] {
  return ABILITIES.map((key) => ({
    key: `${key}Mod`,
    name: capital(key),
    formula: `floor((${scoreKey(key)} - 10) / 2)`,
    format: 'modifier',
  }))
}

/** Classes that become good at further saves, as a formula for each ability. */
const LATER_SAVES: Partial<Record<Ability, string>> = {
  wis: ' || class.rogue && level >= 15',
  cha: ' || class.rogue && level >= 15',
}

function saves(): Entry[] {
  return ABILITIES.map((key) => {
    const good = `class.${key}Save || ${saveField(key)} || class.monk && level >= 14${LATER_SAVES[key] ?? ''}`
    return {
      key: `${key}Save`,
      name: `${capital(key)} save`,
      formula: `${key}Mod + (${good} ? prof : 0) + saveBonus${key === 'dex' ? ' + magic.dexSave' : ''} - ${TIRED}`,
      format: 'modifier',
    }
  })
}

function passive(skill: string, name: string, ability: Ability): Entry {
  const known = `skills.${skill}`
  return {
    key: `passive${capital(skill)}`,
    name,
    formula: `10 + ${ability}Mod + (${known}.proficient ? prof : halfProf) + (${known}.rank ? prof : 0) + gear.checks`,
  }
}

/** The hit points of every level after the first: as recorded, or the average where nothing is. */
function laterHitPoints(): string {
  const levels = Array.from({ length: 19 }, (_, at) => at + 2)
  return levels
    .map((level) => `(level < ${level} ? 0 : levels.at${level} ? levels.at${level} : hpAverage)`)
    .join(' + ')
}

function armorClass(): Entry[] {
  return [
    {
      key: 'armorAc',
      name: 'AC from armor',
      formula:
        'gear.armorBase ? gear.armorBase + (gear.dexCap ? min(dexMod, gear.dexCap) : 0) + feats.defense : 0',
    },
    {
      key: 'bareAc',
      name: 'AC without armor',
      formula:
        'dexMod + max(magic.acBase, gear.bareAcBase, 10 + max(0, class.barbarian ? conMod : 0, class.monk && !gear.shields ? wisMod : 0, magic.scales ? chaMod : 0))',
    },
    {
      key: 'ac',
      name: 'Armor Class',
      formula:
        'max(magic.acLeast, (armorAc ? armorAc : bareAc) + gear.ac + gear.attunedAc + gear.plainShieldAc + magic.ac + (gear.armorBase || gear.shields ? 0 : gear.bareAc))',
    },
  ]
}

function speed(monk: ClassFact): Entry {
  const quick = [
    'species.speed + lineage.moreSpeed + magic.speed',
    '(level >= 5 && class.barbarian && !gear.heavy ? 10 : 0)',
    '(level >= 6 && class.ranger && !gear.heavy ? 10 : 0)',
    `(class.monk && !gear.armorBase && !gear.shields ? (${byLevel(column(monk, 'unarmoredMovement'))}) : 0)`,
    '(gear.strengthNeeded > strScore && !gear.stridingBoots ? -10 : 0)',
  ]
  return {
    key: 'speed',
    name: 'Speed',
    formula: `max(0, max(gear.stridingBoots ? 30 : 0, ${quick.join(' + ')}) * (1 + magic.speedTimes) - 5 * exhaustion)`,
  }
}

function magic(facts: Facts): Entry[] {
  const by = (name: string) => byClass(facts.classes, (of) => column(of, name))
  return [
    {
      key: 'casterLevel',
      name: 'Caster level',
      formula: 'class.fullCaster ? level : class.halfCaster ? ceil(level / 2) : 0',
    },
    {
      key: 'spellMod',
      name: 'Spellcasting ability',
      formula:
        'class.castsWithInt ? intMod : class.castsWithWis ? wisMod : class.castsWithCha ? chaMod : max(intMod, wisMod, chaMod)',
      format: 'modifier',
    },
    {
      key: 'spellDc',
      name: 'Spell save DC',
      formula: 'class.casts || spells.all ? 8 + spellMod + prof + gear.spellDc + magic.spellDc : 0',
    },
    {
      key: 'spellAttack',
      name: 'Spell attack',
      formula: `class.casts || spells.all ? spellMod + prof + gear.spellAttack - ${TIRED} : 0`,
      format: 'modifier',
    },
    { key: 'pactLevel', name: 'Pact slot level', formula: by('pactSlotLevel') },
    {
      key: 'cantripsMax',
      name: 'Cantrips you may know',
      formula: `(${by('cantrips')}) + species.cantrips + lineage.cantrips + background.cantrips + 2 * feats.initiations + (options.pactOfTheTome ? 3 : 0)`,
    },
    { key: 'cantrips', name: 'Cantrips', formula: 'spells.cantrips', outOf: 'cantripsMax' },
    { key: 'preparedMax', name: 'Spells you may prepare', formula: by('preparedSpells') },
    { key: 'prepared', name: 'Spells prepared', formula: 'spells.prepared', outOf: 'preparedMax' },
  ]
}

function classNumbers(facts: Facts): Entry[] {
  const by = (name: string, read: 'value' | 'count' | 'sides' = 'value') =>
    byClass(facts.classes, (of) => column(of, name, read))
  return [
    { key: 'rageDamage', name: 'Rage damage', formula: by('rageDamage'), format: 'modifier' },
    { key: 'sneakDice', name: 'Sneak Attack d6', formula: by('sneakAttack', 'count') },
    { key: 'inspirationDie', name: 'Bardic die, sides', formula: by('bardicDie', 'sides') },
    { key: 'martialDie', name: 'Martial Arts die, sides', formula: by('martialArts', 'sides') },
    {
      key: 'masteries',
      name: 'Weapon masteries',
      formula: `max(${by('weaponMastery')}, class.masteries)`,
    },
    { key: 'invocationsMax', name: 'Invocations you may know', formula: by('eldritchInvocations') },
    {
      key: 'invocations',
      name: 'Invocations',
      formula: 'options.invocations',
      outOf: 'invocationsMax',
    },
    {
      key: 'featureDc',
      name: 'Save DC of features that roll',
      formula:
        '8 + prof + (class.monk ? wisMod : class.rogue ? dexMod : class.barbarian ? strMod : class.fighter ? max(strMod, dexMod) : spellMod)',
    },
    { key: 'classDc', name: 'Feature save DC', formula: 'class.casts ? 0 : featureDc' },
    { key: 'breathDc', name: 'Breath save DC', formula: '8 + prof + conMod' },
    { key: 'throwDc', name: 'Throw save DC', formula: '8 + prof + dexMod' },
  ]
}

function body(facts: Facts): Entry[] {
  const next = facts.xpByLevel.map(({ xp }, at) => facts.xpByLevel[at + 1]?.xp ?? xp)
  return [
    {
      key: 'hpPerLevel',
      name: 'Extra hit points a level',
      formula: 'species.hpPerLevel + magic.hpPerLevel + gear.berserkerAxe',
    },
    {
      key: 'hpAverage',
      name: 'Average hit points of a level',
      formula: 'max(class.hitDie / 2 + 1, 1 - conMod - hpPerLevel)',
    },
    {
      key: 'hpMax',
      name: 'Hit point maximum',
      formula: `max(level, class.hitDie + ${laterHitPoints()} + level * (conMod + hpPerLevel) + magic.hp)`,
    },
    { key: 'xpNext', name: 'Next level', formula: byLevel(next) },
    { key: 'xpNow', name: 'Experience', formula: 'xp', outOf: 'xpNext', display: 'bar' },
    {
      key: 'carryMax',
      name: 'Carrying capacity',
      formula: '15 * strScore * max(1, species.carryTimes)',
    },
    {
      key: 'carried',
      name: 'Pounds carried',
      formula: 'gear.weight + weapons.weight + (pp + gp + ep + sp + cp) / 50',
      round: 'floor',
      outOf: 'carryMax',
      display: 'bar',
    },
    { key: 'attuneMax', name: 'Attunement slots', formula: 'class.rogue && level >= 13 ? 4 : 3' },
    { key: 'attuned', name: 'Items attuned', formula: 'gear.attuned', outOf: 'attuneMax' },
    {
      key: 'darkvision',
      name: 'Darkvision',
      formula:
        'max(max(species.darkvision, lineage.darkvision) + (gear.gogglesOfNight ? 60 : 0), gear.dwarvenBelt ? 60 : 0, gear.robeOfEyes ? 120 : 0)',
    },
    { key: 'deathSave', name: 'Death save, 10 or more', formula: 'hp > 0 ? 0 : 10' },
  ]
}

export function derived(facts: Facts): Entry[] {
  const monk = facts.classes.find((of) => of.key === 'monk')
  if (!monk) throw new Error('the facts hold no monk')
  return [
    ...scores(),
    ...modifiers(),
    {
      key: 'prof',
      name: 'Proficiency',
      formula: `(${byLevel(facts.xpByLevel.map((row) => row.proficiencyBonus))}) + gear.prof`,
      format: 'modifier',
    },
    {
      key: 'halfProf',
      name: 'Half proficiency on other skills',
      formula: 'class.bard && level >= 2 ? floor(prof / 2) : 0',
    },
    ...armorClass(),
    {
      key: 'init',
      name: 'Initiative',
      formula: `dexMod + (feats.alert || background.alert ? prof : 0) + gear.checks - ${TIRED}`,
      format: 'modifier',
    },
    speed(monk),
    {
      key: 'saveBonus',
      name: 'Bonus to every save',
      formula: 'gear.saves + magic.saves + (class.paladin && level >= 6 ? max(1, chaMod) : 0)',
      format: 'modifier',
    },
    ...saves(),
    passive('perception', 'Passive Perception', 'wis'),
    passive('insight', 'Passive Insight', 'wis'),
    passive('investigation', 'Passive Investigation', 'int'),
    ...magic(facts),
    ...classNumbers(facts),
    ...body(facts),
  ]
}
