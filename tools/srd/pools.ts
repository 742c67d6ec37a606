// What a character spends and gets back: hit points, hit dice, slots and the pools of classes and species.
import { byClass, byLevel, column } from './by-level.ts'
import { type Entry, entry } from './entry.ts'
import type { ClassFact, Facts } from './facts.ts'

type Rest = 'all' | 'empty' | string

interface Pool {
  key: string
  name: string
  max: string
  /** Counted die by die, as slots are. */
  display?: 'dice'
  /** What a Short Rest gives back; a Long Rest gives back all of it. */
  short?: Rest
}

export const SLOT_LEVELS = [1, 2, 3, 4, 5, 6, 7, 8, 9]

export function slotKey(level: number): string {
  return `slots${level}`
}

/** Slots of one level by caster level. A half caster counts half their level, rounded up. */
function slotMax(caster: ClassFact, level: number): string {
  const slots = caster.levels.map((row) => row.spellSlots?.[level - 1] ?? 0)
  return `casterLevel ? (${byLevel(slots, 'casterLevel')}) : 0`
}

function classPools(facts: Facts): Pool[] {
  const named = (name: string) => byClass(facts.classes, (of) => column(of, name))
  const from = (of: string, level: number, max: string) =>
    `class.${of} && level >= ${level} ? ${max} : 0`
  return [
    { key: 'rages', name: 'Rages', max: named('rages'), short: '1' },
    { key: 'persistentRage', name: 'Persistent Rage', max: from('barbarian', 15, '1') },
    { key: 'intimidatingPresence', name: 'Intimidating Presence', max: from('barbarian', 14, '1') },
    {
      key: 'bardicInspiration',
      name: 'Bardic Inspiration',
      max: 'class.bard ? max(1, chaMod) : 0',
      short: 'class.bard && level >= 5 ? 99 : 0',
    },
    { key: 'channelDivinity', name: 'Channel Divinity', max: named('channelDivinity'), short: '1' },
    { key: 'divineIntervention', name: 'Divine Intervention', max: from('cleric', 10, '1') },
    { key: 'wildShapes', name: 'Wild Shapes', max: named('wildShape'), short: '1' },
    { key: 'wildResurgence', name: 'Slot from Wild Resurgence', max: from('druid', 5, '1') },
    { key: 'natureMagician', name: 'Slot from Archdruid', max: from('druid', 20, '1') },
    { key: 'circleSpell', name: 'Free Circle spell', max: from('druid', 6, '1') },
    { key: 'naturalRecovery', name: 'Slots from Natural Recovery', max: from('druid', 6, '1') },
    { key: 'secondWinds', name: 'Second Winds', max: named('secondWind'), short: '1' },
    {
      key: 'actionSurges',
      name: 'Action Surges',
      max: from('fighter', 2, '(level >= 17 ? 2 : 1)'),
      short: 'all',
    },
    {
      key: 'indomitable',
      name: 'Indomitable rerolls',
      max: from('fighter', 9, '(level >= 17 ? 3 : level >= 13 ? 2 : 1)'),
    },
    { key: 'focusPoints', name: 'Focus Points', max: named('focusPoints'), short: 'all' },
    { key: 'uncannyMetabolism', name: 'Uncanny Metabolism', max: from('monk', 2, '1') },
    { key: 'wholenessOfBody', name: 'Wholeness of Body', max: from('monk', 6, 'max(1, wisMod)') },
    { key: 'layOnHands', name: 'Lay On Hands points', max: 'class.paladin ? 5 * level : 0' },
    { key: 'freeSmites', name: 'Free Divine Smites', max: from('paladin', 2, '1') },
    { key: 'freeSteeds', name: 'Free Find Steeds', max: from('paladin', 5, '1') },
    { key: 'holyNimbus', name: 'Holy Nimbus', max: from('paladin', 20, '1') },
    { key: 'favoredEnemy', name: "Free Hunter's Marks", max: named('favoredEnemy') },
    { key: 'tireless', name: 'Tireless uses', max: from('ranger', 10, 'max(1, wisMod)') },
    { key: 'naturesVeil', name: "Nature's Veils", max: from('ranger', 14, 'max(1, wisMod)') },
    { key: 'strokeOfLuck', name: 'Strokes of Luck', max: from('rogue', 20, '1'), short: 'all' },
    { key: 'sorceryPoints', name: 'Sorcery Points', max: named('sorceryPoints') },
    { key: 'innateSorcery', name: 'Innate Sorcery', max: 'class.sorcerer ? 2 : 0' },
    {
      key: 'sorcerousRestoration',
      name: 'Sorcerous Restoration',
      max: from('sorcerer', 5, '1'),
    },
    { key: 'dragonWings', name: 'Dragon Wings', max: from('sorcerer', 14, '1') },
    { key: 'dragonCompanion', name: 'Free Summon Dragon', max: from('sorcerer', 18, '1') },
    { key: 'darkOnesLuck', name: "Dark One's Own Luck", max: from('warlock', 6, 'max(1, chaMod)') },
    { key: 'hurlThroughHell', name: 'Hurl Through Hell', max: from('warlock', 14, '1') },
    { key: 'magicalCunning', name: 'Magical Cunning', max: from('warlock', 2, '1') },
    { key: 'contactPatron', name: 'Contact Patron', max: from('warlock', 9, '1') },
    {
      key: 'mysticArcanum',
      name: 'Mystic Arcanum castings',
      max: from('warlock', 11, '(1 + (level >= 13) + (level >= 15) + (level >= 17))'),
    },
    { key: 'arcaneRecovery', name: 'Arcane Recovery', max: 'class.wizard ? 1 : 0' },
    {
      key: 'signatureSpells',
      name: 'Signature Spells',
      max: from('wizard', 20, '2'),
      short: 'all',
    },
  ]
}

/** Stands beside the slots: the feat's own row has no room for a count. */
export const INITIATE_SPELLS = 'initiateSpells'

const ORIGIN_POOLS: Pool[] = [
  {
    key: INITIATE_SPELLS,
    name: 'Magic Initiate',
    max: 'feats.initiations + (background.cantrips ? 1 : 0)',
    display: 'dice',
  },
  {
    key: 'ancestryUses',
    name: 'Ancestry uses',
    max: 'species.ancestryUses || lineage.ancestryUses ? prof : 0',
  },
  { key: 'adrenalineRush', name: 'Adrenaline Rushes', max: 'species.orc ? prof : 0', short: 'all' },
  {
    key: 'greatGift',
    name: 'Species gift',
    max: 'species.giftLevel && level >= species.giftLevel ? 1 : 0',
  },
  {
    key: 'lineageSpells',
    name: 'Free lineage spells',
    max: 'species.lineageSpells ? (level >= 3) + (level >= 5) : 0',
  },
]

function recover(short: Rest | undefined): Record<string, Rest> {
  return short ? { short, long: 'all' } : { long: 'all' }
}

/** Death saves are counted only by the dying, and shown until somebody clears them. */
const DEATH_SAVES = 'hp > 0 && deathSuccesses == 0 && deathFailures == 0 ? 0 : 3'

const BODY: Entry[] = [
  {
    key: 'hp',
    name: 'Hit Points',
    max: 'hpMax',
    display: 'vitality',
    recover: { long: 'all' },
  },
  { key: 'tempHp', name: 'Temporary HP', max: 999, start: 0, recover: { long: 'empty' } },
  {
    key: 'inspiration',
    name: 'Heroic Inspiration',
    max: 1,
    start: 0,
    recover: { long: 'species.human ? 1 : 0' },
  },
  ...['Successes', 'Failures'].map((kind) => ({
    key: `death${kind}`,
    name: kind,
    max: DEATH_SAVES,
    start: 0,
    recover: { short: 'empty', long: 'empty' },
  })),
  {
    key: 'hitDice',
    name: 'Hit Dice',
    max: 'level',
    display: 'dice',
    die: 'class.hitDie',
    recover: { long: 'all' },
  },
  { key: 'exhaustion', name: 'Exhaustion', max: 6, start: 0, recoverOn: 'manual' },
]

export function resources(facts: Facts): Entry[] {
  const caster = facts.classes.find((of) => of.casterType === 'full')
  const pact = facts.classes.filter((of) => of.casterType === 'pact')
  if (!caster) throw new Error('no class has a full table of spell slots')
  return [
    ...BODY,
    ...SLOT_LEVELS.map((level) => ({
      key: slotKey(level),
      name: `Level ${level} slots`,
      max: slotMax(caster, level),
      display: 'dice',
      recover: { long: 'all' },
    })),
    {
      key: 'pactSlots',
      name: 'Pact slots',
      max: byClass(pact, (of) => column(of, 'pactSlots')),
      display: 'dice',
      recover: { short: 'all', long: 'all' },
    },
    ...[...classPools(facts), ...ORIGIN_POOLS].map(({ short, ...pool }) =>
      entry({ ...pool, recover: recover(short) }),
    ),
  ]
}

/** What goes up by itself with a new level: everything but what a rest or a fight decides. */
export function growing(facts: Facts): string[] {
  const steady = ['tempHp', 'inspiration', 'deathSuccesses', 'deathFailures', 'exhaustion']
  return resources(facts)
    .map((pool) => pool.key)
    .filter((key) => !steady.includes(key))
}
