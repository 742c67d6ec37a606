// The spells as the character's list takes them.
import { type Entry, entry } from './entry.ts'
import type { CreatureAction, Facts, SpellFact, SummonFact } from './facts.ts'
import { HIGHER } from './notes/higher.ts'
import { PUT_ON, SWITCHED_ON } from './notes/lasting.ts'
import { spellRolls } from './spell-rolls.ts'
import { capital, keyOf } from './words.ts'

const CANTRIPS = 'Cantrips'

export function levelName(level: number): string {
  return level === 0 ? CANTRIPS : `Level ${level}`
}

/** What flies across the map when the spell lands; an attack without one shows a bolt of magic. */
const FLIGHTS: Record<string, string> = {
  fireball: 'fireball',
  'delayed-blast-fireball': 'fireball',
  'meteor-swarm': 'fireball',
  'fire-storm': 'fireball',
  'flame-strike': 'fireball',
  'burning-hands': 'fireball',
  'magic-missile': 'missile',
  'lightning-bolt': 'bolt',
  'chain-lightning': 'bolt',
  'cone-of-cold': 'bolt',
  disintegrate: 'bolt',
  sunbeam: 'bolt',
}

function castingTime(of: SpellFact): string {
  const time = capital(of.castingTime).replace('Bonus action', 'Bonus Action')
  return of.ritual ? `${time} or ritual` : time
}

/** Materials are named only where they cost something; a focus or pouch stands for the others. */
function components(of: SpellFact): string {
  const costly = of.materialCostGp || of.materialConsumed
  const used = of.materialConsumed && !of.material?.includes('consumed') ? ', consumed' : ''
  return of.components.join(', ') + (costly ? ` (${of.material}${used})` : '')
}

/** What the die of a spell decides, or its turns bring, line by line. */
const TABLES: Record<string, readonly string[]> = {
  confusion: [
    '1: it runs in a random direction.',
    '2 to 6: it does nothing.',
    '7 or 8: it attacks somebody in reach at random.',
    '9 or 10: it does as it likes.',
  ],
  'prismatic-spray': [
    '1: fire. 2: acid. 3: lightning. 4: poison. 5: cold.',
    '6: Restrained, and stone after three failed Constitution saves.',
    '7: Blinded, and gone to another plane after a failed Wisdom save.',
    '8: two rays.',
  ],
  'storm-of-vengeance': [
    'Turn 2: 4d6 acid. Turn 3: six bolts of lightning.',
    'Turn 4: 2d6 bludgeoning from hail. Turns 5 to 10: 1d6 cold each.',
  ],
}

/** What the table has to be told before it counts the spell. */
function lasting(of: SpellFact): string[] {
  const isOwn = of.range.startsWith('self')
  const effect = PUT_ON[of.key]
  return [
    ...(effect ? [`Put ${effect} on ${isOwn ? 'yourself' : 'them'}.`] : []),
    ...(SWITCHED_ON.includes(of.key)
      ? [`Switch it on among ${isOwn ? 'your' : 'their'} active magic.`]
      : []),
  ]
}

function description(of: SpellFact): string {
  const trigger = of.castingTrigger && `When ${of.castingTrigger}.`
  const twice = of.key.endsWith('-smite') && 'On a critical hit roll the damage twice.'
  const told = [trigger, of.summary, twice, ...lasting(of)].filter(Boolean).join(' ')
  return [told, ...(TABLES[of.key] ?? [])].join('\n')
}

function higher(of: SpellFact): string | undefined {
  const told = HIGHER[of.key]
  if (told || !of.scaling) return told
  return `${capital(of.scaling.replace('per slot level', `per slot level above ${of.level}`))}.`
}

function summonedAction(action: CreatureAction): string {
  const harm = action.damageFormula ? ` ${action.damageFormula}.` : ''
  return `${action.name}: ${action.summary}${harm}`
}

/** The stat block of what a spell calls, whose figures depend on the spell's level. */
function summoned(of: SummonFact): string {
  const speeds = Object.entries(of.speeds).map(([mode, feet]) => `${mode} ${feet} ft`)
  const acts = [...(of.traits ?? []), ...of.actions, ...(of.bonusActions ?? [])]
  return [
    `${of.name}: AC ${of.acFormula}, HP ${of.hpFormula}, ${speeds.join(', ')}.`,
    ...acts.map(summonedAction),
  ].join('\n')
}

/** Level by level, which is also the order in which the book shows its groups. */
export function spells(facts: Facts): Entry[] {
  const byLevel = [...facts.spells].sort((a, b) => a.level - b.level)
  return byLevel.map((of) => {
    const rolls = spellRolls(of)
    const creature = facts.summonedCreatures.find((known) => known.createdBy === of.name)
    return entry({
      key: keyOf(of.key),
      name: of.name,
      group: levelName(of.level),
      spellLevel: of.level,
      school: capital(of.school),
      classes: of.classes.map(capital).join(', '),
      castingTime: castingTime(of),
      range: capital(of.range),
      components: components(of),
      duration: `${of.concentration ? 'Concentration, ' : ''}${of.duration}`.replace(/^./, (c) =>
        c.toUpperCase(),
      ),
      ...rolls,
      saveAlone: Boolean(rolls.save && !rolls.damage),
      description: description(of),
      higher: higher(of),
      summons: creature && summoned(creature),
      fx: FLIGHTS[of.key],
    })
  })
}
