// The creatures of the encounter panel, with what a GM looks up while running them.
import { creatureActions, furtherActions, isRolled } from './creature-actions.ts'
import { modifier } from './creature-spells.ts'
import { type Entry, entry } from './entry.ts'
import type { CreatureAction, CreatureFact, Facts } from './facts.ts'
import { BY_HAND, SPEEDS } from './notes/creatures.ts'
import { ATTRIBUTION, PACK_ID } from './pack.ts'
import { typeset } from './typeset.ts'
import { ABILITIES, ABILITY_NAMES, amount, capital, keyOf, listed, signed } from './words.ts'

interface Trait {
  name: string
  text: string
}

function speed(of: CreatureFact): string {
  const chosen = SPEEDS[of.key]
  if (chosen) return chosen
  const { hover, ...modes } = of.speeds
  const pace = (mode: string, feet: unknown) => `${mode === 'walk' ? '' : `${mode} `}${feet} ft`
  const told = Object.entries(modes).map(([mode, feet]) => pace(mode, feet))
  const forms = (of.formSpeeds ?? []).map(
    ({ form, mode, feet }) => `${pace(mode, feet)} as a ${form}`,
  )
  return [...told, ...forms].join(', ') + (hover ? ' (hover)' : '')
}

function kind(of: CreatureFact): string {
  const sizes = listed((of.sizeOptions ?? [of.size]).map(capital), 'or')
  const tags = of.typeTags ? ` (${of.typeTags.join(', ')})` : ''
  return `${sizes} ${of.type}${tags}, ${of.alignment}`
}

/** What a check or a save of the creature adds, for the dice that the GM rolls by hand. */
function abilities(of: CreatureFact): Trait {
  const told = ABILITIES.map((key) => {
    const bonus = modifier(of.abilities[key])
    const save = of.saves[key] === bonus ? '' : ` (save ${signed(of.saves[key])})`
    return `${capital(key)} ${signed(bonus)}${save}`
  })
  return { name: 'Abilities', text: `${told.join(', ')}.` }
}

function senses(of: CreatureFact, facts: Facts): Trait {
  const further = of.darkvisionIgnoresMagicalDarkness ? ', through magical darkness too' : ''
  const seen = Object.entries(of.senses ?? {}).map(
    ([sense, feet]) => `${sense} ${feet} ft${sense === 'darkvision' ? further : ''}`,
  )
  const skills = Object.entries(of.skills ?? {}).map(([skill, bonus]) => {
    const known = facts.skills.find(({ key }) => keyOf(key) === keyOf(skill))
    if (!known) throw new Error(`${of.name} has the skill ${skill}, which the facts don't hold`)
    return `${known.name} ${signed(bonus)}`
  })
  const speech = [
    ...of.languages,
    ...(of.understandsOnly ?? []).map((language) => `understands ${language}`),
    ...(of.telepathyFeet ? [`telepathy ${of.telepathyFeet} ft`] : []),
  ]
  const told = [[`passive Perception ${of.passivePerception}`, ...seen], skills, speech]
  return {
    name: 'Senses, skills and speech',
    text: told
      .filter((part) => part.length > 0)
      .map((part) => `${capital(part.join(', '))}.`)
      .join(' '),
  }
}

/** "3/day, 4 in its lair". */
function uses({ usesPerDay, usesPerDayInLair }: CreatureAction): string {
  return `${usesPerDay}/day${usesPerDayInLair ? `, ${usesPerDayInLair} in its lair` : ''}`
}

/** Hags cast together with Intelligence, whatever each casts with alone. */
function traitText(of: CreatureFact, { name, summary, casts = [] }: CreatureAction): string {
  if (name !== 'Coven Magic') return BY_HAND[name] ?? summary
  const dc = 8 + of.proficiencyBonus + modifier(of.abilities.int)
  const spells = casts.length > 1 ? ` The spells: ${listed(casts, 'or')}.` : ''
  return `${summary} Intelligence, save DC ${dc}.${spells}`
}

function traits(of: CreatureFact, facts: Facts): Trait[] {
  const immune = of.conditionImmunities?.map(capital)
  const { legendaryActionUses: legendary, legendaryActionUsesInLair: inLair } = of
  return [
    abilities(of),
    senses(of, facts),
    ...(immune ? [{ name: 'Immune to', text: `${immune.join(', ')}.` }] : []),
    ...(of.notes ? [{ name: 'Note', text: of.notes }] : []),
    ...(of.traits ?? [])
      .filter((trait) => !isRolled(trait))
      .map((trait) => ({
        name: trait.usesPerDay ? `${trait.name} (${uses(trait)})` : trait.name,
        text: traitText(of, trait),
      })),
    ...(legendary
      ? [
          {
            name: 'Legendary actions',
            text: `${legendary} a round${inLair ? `, ${inLair} in its lair` : ''}, after other creatures' turns.`,
          },
        ]
      : []),
    ...(of.xpInLair ? [{ name: 'In its lair', text: `Worth ${amount(of.xpInLair)} XP.` }] : []),
  ]
}

/** How far its longest arm reaches; undefined for one that only bites in its own space, or never attacks. */
function reach(of: CreatureFact): number | undefined {
  const { actions = [], bonusActions = [], reactions = [], legendaryActions = [] } = of
  const attacks = [...actions, ...bonusActions, ...reactions, ...legendaryActions]
  return Math.max(...attacks.map(({ attack }) => attack?.reachFeet ?? 0), 0) || undefined
}

function creature(of: CreatureFact, facts: Facts): Entry {
  const block = entry({
    key: keyOf(of.key),
    name: of.name,
    type: kind(of),
    cr: of.cr,
    xp: of.xp,
    ac: of.ac,
    initiative: of.initiativeBonus,
    hp: of.hp,
    hpDice: of.hpDice,
    speed: speed(of),
    reach: reach(of),
    saves: Object.fromEntries(ABILITIES.map((key) => [ABILITY_NAMES[key], of.saves[key]])),
    resistances: of.resistances?.map(capital),
    immunities: of.immunities?.map(capital),
    vulnerabilities: of.vulnerabilities?.map(capital),
    traits: traits(of, facts),
    bonusActions: furtherActions(of, facts),
  })
  return { ...block, actions: creatureActions(of, facts) }
}

export function bestiary(facts: Facts): Record<string, unknown> {
  return {
    packId: PACK_ID,
    attribution: ATTRIBUTION,
    creatures: typeset(facts.monsters.map((of) => creature(of, facts))),
  }
}
