// The creatures of the encounter panel, with what a GM looks up while running them.
import { creatureActions, furtherActions } from './creature-actions.ts'
import { type Entry, entry } from './entry.ts'
import type { CreatureFact, Facts } from './facts.ts'
import { ATTRIBUTION, PACK_ID } from './pack.ts'
import { typeset } from './typeset.ts'
import { ABILITIES, ABILITY_NAMES, capital, keyOf, listed, signed } from './words.ts'

interface Trait {
  name: string
  text: string
}

function speed(of: CreatureFact): string {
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
    const modifier = Math.floor((of.abilities[key] - 10) / 2)
    const save = of.saves[key] === modifier ? '' : ` (save ${signed(of.saves[key])})`
    return `${capital(key)} ${signed(modifier)}${save}`
  })
  return { name: 'Abilities', text: `${told.join(', ')}.` }
}

function senses(of: CreatureFact): Trait {
  const seen = Object.entries(of.senses ?? {}).map(([sense, feet]) => `${sense} ${feet} ft`)
  const skills = Object.entries(of.skills ?? {}).map(
    ([skill, bonus]) => `${capital(skill.replaceAll('-', ' '))} ${signed(bonus)}`,
  )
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

function traits(of: CreatureFact): Trait[] {
  const immune = of.conditionImmunities?.map(capital)
  const legendary = of.legendaryActionUses
  return [
    abilities(of),
    senses(of),
    ...(immune ? [{ name: 'Immune to', text: `${immune.join(', ')}.` }] : []),
    ...(of.notes ? [{ name: 'Note', text: of.notes }] : []),
    ...(of.traits ?? []).map((trait) => ({
      name: trait.usesPerDay ? `${trait.name} (${trait.usesPerDay}/day)` : trait.name,
      text: trait.summary,
    })),
    ...(legendary
      ? [{ name: 'Legendary actions', text: `${legendary} a round, after other creatures' turns.` }]
      : []),
  ]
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
    saves: Object.fromEntries(ABILITIES.map((key) => [ABILITY_NAMES[key], of.saves[key]])),
    resistances: of.resistances?.map(capital),
    immunities: of.immunities?.map(capital),
    vulnerabilities: of.vulnerabilities?.map(capital),
    traits: traits(of),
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
