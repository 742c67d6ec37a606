// Everything of the 2024 rules that somebody can do to somebody, done as a table does it: the attack, then its
// damage, then what comes later. What the log says of it has to be what the facts say.
import { expect, test } from 'vitest'
import {
  type CreatureAction,
  type CreatureFact,
  readFacts,
  type SpellFact,
} from '../tools/srd/facts.ts'
import { abilityName, keyOf } from '../tools/srd/words.ts'
import { atTarget, type Deed } from './fixtures/target.ts'

const facts = readFacts()
const { ofRow, ofCreature } = atTarget()

const HALVED = 'halved by the save'

/** Each with what is missing or wrong about it; none of those about which nothing is. */
function faults<Of extends { key: string }>(
  all: readonly Of[],
  faultsOf: (of: Of) => (string | false | undefined)[],
): Record<string, string[]> {
  const found = all.map((of) => [of.key, faultsOf(of).filter((fault) => fault)])
  return Object.fromEntries(found.filter(([, wrong]) => wrong?.length))
}

function deals(deeds: readonly Deed[], dice: string, type?: string): boolean {
  return deeds.some(
    ({ formula, notes }) =>
      (formula === dice || formula.split('+').includes(dice)) &&
      (!type || notes.includes(`resists ${type}`)),
  )
}

// Strength 16 and Dexterity 14 at level 1.
test('every weapon hits and hurts as its line says', () => {
  const wrong = faults(facts.weapons, (of) => {
    const deeds = ofRow('weapons', keyOf(of.key))
    const mod = of.kind === 'ranged' && !of.properties.includes('finesse') ? 2 : 3
    const expected = [
      of.damage === '1' ? String(1 + mod) : `${of.damage}+${mod}`,
      of.versatileDamage && `${of.versatileDamage}+${mod}`,
      of.properties.includes('light') && of.damage,
    ].filter(Boolean)
    const blows = deeds.filter(({ outcome }) => !outcome)
    return [
      deeds.some((deed) => deed.outcome && deed.formula !== `1d20+${2 + mod}`) && 'attack',
      blows.some(({ notes }) => notes.join() !== `resists ${of.damageType}`) && 'type',
      blows.map(({ formula }) => formula).join() !== expected.join() && `deals ${expected.join()}`,
    ]
  })
  expect(wrong).toEqual({})
})

/** Where a spell's buttons differ from the plain reading of its line, and why. */
const OTHERWISE = {
  // It grows the claws that are attacked with.
  'alter-self': ['attack'],
  // These hurt the caster, or buildings.
  'contact-other-plane': ['6d6 psychic'],
  'dimension-door': ['4d6 force'],
  earthquake: ['50 bludgeoning'],
  'meld-into-stone': ['6d6 force', '50 force'],
  teleport: ['3d10 force'],
  wish: ['1d10 necrotic'],
  // These go with other hits: the switches above the weapons add them.
  'divine-favor': ['1d4 radiant'],
  hex: ['1d6 necrotic'],
  'hunters-mark': ['1d6 force'],
  shillelagh: ['1d8'],
  // The target of the mist is willing, and the fire burns until a save ends it.
  'gaseous-form': ['con save'],
  'searing-smite': ['con save'],
  // Each ray and each layer is halved; the facts say it in words only.
  'prismatic-spray': ['half'],
  'prismatic-wall': ['half'],
  // Most signs ask for this one.
  symbol: ['various save'],
  // What its further turns bring stands in its text.
  'storm-of-vengeance': ['4d6 acid', '2d6 bludgeoning', '1d6 cold'],
}

// Intelligence 16 at level 1: +3, and a difficulty of 13.
test('every spell strikes, hurts, heals and asks for the save that its line says', () => {
  const wrong = faults(facts.spells, (of) => {
    const cast = (castLevel?: number) =>
      ofRow('spells', keyOf(of.key), { class: 'wizard', ...(castLevel && { castLevel }) })
    const deeds = cast()
    const save = deeds.find((deed) => deed.save)
    const more = of.damagePerSlotLevel ?? of.healingPerSlotLevel
    const healed = /^\d+d\d+/.exec(of.healing ?? '')?.[0]
    return [
      deeds.some(({ formula }) => /\w \w/.test(formula)) && 'refused',
      deeds.some(({ outcome }) => outcome === 'hit') !== Boolean(of.attack) && 'attack',
      ...(of.damage ?? []).map(({ dice, type }) => {
        const plain = dice.replace('+mod', '')
        const whole = dice === plain ? dice : `${plain}+3`
        return (
          !deals(deeds, plain, type) && !deals(deeds, whole, type) && [dice, type].join(' ').trim()
        )
      }),
      healed && !deals(deeds, healed) && `heals ${healed}`,
      of.save && save?.save !== `${abilityName(of.save)} 13` && `${of.save} save`,
      (save?.notes[0] === HALVED) !== (of.saveSuccess === 'half damage') && 'half',
      more && !cast(of.level + 1).some(({ formula }) => formula.includes(`+${more}`)) && 'higher',
    ]
  })
  expect(wrong).toEqual(OTHERWISE)
})

function actionsOf(of: CreatureFact): CreatureAction[] {
  const { actions = [], bonusActions = [], reactions = [], legendaryActions = [] } = of
  return [...actions, ...bonusActions, ...reactions, ...legendaryActions]
}

function actionFaults(action: CreatureAction, all: readonly Deed[]): (string | false)[] {
  const { name, attack, damage = [], riderDamage = [], save } = action
  const deeds = all.filter(({ button }) => button.startsWith(name))
  const whole = damage.map(({ dice }) => dice).join('+')
  const saved =
    save && deeds.find((deed) => deed.save === `${abilityName(save.ability)} ${save.dc}`)
  // After a hit the save is about what the line says next, and the GM asks for it.
  const asks = save !== undefined && !attack
  return [
    typeof attack?.bonus === 'number' &&
      !deeds.some((deed) => deed.outcome && deed.formula === `1d20+${attack.bonus}`) &&
      `${name}: attack`,
    whole !== '' && !deals(deeds, whole, damage[0]?.type) && `${name}: ${whole}`,
    ...riderDamage.map(
      ({ dice }) => !deeds.some(({ formula }) => formula.includes(dice)) && `${name}: ${dice}`,
    ),
    asks && !saved && `${name}: save`,
    asks && (saved?.notes[0] === HALVED) !== (save.onSuccess === 'half damage') && `${name}: half`,
  ]
}

interface Cast {
  spell: SpellFact
  level: number
  dc: number
}

/** What a creature casts: the spells of its Spellcasting, and those that another action names. */
function castBy(of: CreatureFact): Cast[] {
  const usual = of.actions?.find(({ spellcasting }) => spellcasting)?.spellcasting
  return actionsOf(of).flatMap(({ spellcasting, casts = [], summary }) => {
    const dc = Number(/DC (\d+)/.exec(summary)?.[1] ?? spellcasting?.saveDc ?? usual?.saveDc)
    const known = [
      ...(spellcasting?.atWill ?? []),
      ...(spellcasting?.perDay ?? []).flatMap(({ spells }) => spells),
      ...casts.map((name) => ({
        name,
        level: Number(summary.match(`${name} \\(level (\\d)`)?.[1] ?? 0),
      })),
    ]
    return known.flatMap(({ name, level }) =>
      facts.spells
        .filter((spell) => spell.name === name && !(spell.key in OTHERWISE))
        .map((spell) => ({ spell, level: level || spell.level, dc })),
    )
  })
}

/** "8d6" with "1d6" more for each of two levels is "10d6". */
function raised(dice: string, more = '', levels: number): string {
  const [count, sides] = dice.split('d')
  const [each, same] = more.split('d')
  return more && sides === same ? `${Number(count) + Number(each) * levels}d${sides}` : dice
}

function castFaults({ spell, level, dc }: Cast, deeds: readonly Deed[]): (string | false)[] {
  const { name, attack, save, damage: [first] = [], damagePerSlotLevel: more } = spell
  const dice = raised(first?.dice.replace('+mod', '') ?? '', more, level - spell.level)
  return [
    attack !== undefined && !deeds.some(({ outcome }) => outcome) && `${name}: attack`,
    save !== undefined &&
      !deeds.some((deed) => deed.save === `${abilityName(save)} ${dc}`) &&
      `${name}: save`,
    !deeds.some(({ formula }) => formula.includes(dice)) && dice !== '' && `${name}: ${dice}`,
  ]
}

test('every creature can do and cast what its stat block says', () => {
  const wrong = faults(facts.monsters, (of) => {
    const deeds = ofCreature(keyOf(of.key))
    return [
      deeds.some(({ formula }) => /[a-z] [a-z]/.test(formula)) && 'refused',
      ...actionsOf(of).flatMap((action) => actionFaults(action, deeds)),
      ...castBy(of).flatMap((cast) => castFaults(cast, deeds)),
    ]
  })
  // How this wall grows, and how hard this acolyte is to withstand, is told in words or not at all.
  expect(wrong).toEqual({
    'ice-devil': ['Wall of Ice: 10d6'],
    'priest-acolyte': ['Sanctuary: save'],
  })
})
