// The GM's two shelves: the game system's creatures, and those the table made itself.
import { createHash } from 'node:crypto'
import { clamp, isRecord, list, number, text, type Untrusted } from '../../ground/input/read.ts'
import {
  type Answer,
  CREATURE_RANGES,
  type CreatureAction,
  type CreatureSummary,
  DAMAGE_DICE,
  DAMAGE_TYPES,
  MAX_CREATURE_NAME,
  MAX_OWN_CREATURES,
  refuse,
} from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import type { Creature } from '../tables/creature.ts'
import type { Room } from '../tables/room.ts'

const MAX_FOUND = 60
const MAX_SAVED_AT_ONCE = 100
const MAX_ENTRIES = 12
const MAX_DAMAGE_TYPES = 3
const ABILITIES = ['Strength', 'Dexterity', 'Constitution', 'Intelligence', 'Wisdom', 'Charisma']

type Shelf = Pick<Core, 'packFor' | 'bestiaryFor'>
export type FoundCreature = Creature & { source: 'bestiary' | 'custom' }

export function creatures(core: Shelf, room: Room): FoundCreature[] {
  const bestiary = core.bestiaryFor(core.packFor(room.systemId))
  return [
    ...bestiary.map((creature) => ({ ...creature, source: 'bestiary' as const })),
    ...room.customMonsters.map((creature) => ({ ...creature, source: 'custom' as const })),
  ]
}

export function search(core: Shelf, room: Room, query: unknown): CreatureSummary[] {
  const wanted = text(query).trim().toLowerCase()
  const on = (shelf: Creature[], source: CreatureSummary['source']) =>
    shelf
      .filter((creature) => wordsOf(creature).includes(wanted))
      .map(({ key, name, type, cr, ac, hp }) => ({ key, name, type, cr, ac, hp, source }))
  const bestiary = core.bestiaryFor(core.packFor(room.systemId))
  return [...on(bestiary, 'bestiary'), ...on(room.customMonsters, 'custom')].slice(0, MAX_FOUND)
}

const searched = new WeakMap<Creature, string>()

/** What a creature is found by. A GM who types asks for all of them again and again. */
function wordsOf(creature: Creature): string {
  const known = searched.get(creature)
  if (known !== undefined) return known
  const made = `${creature.name}\n${creature.type}`.toLowerCase()
  searched.set(creature, made)
  return made
}

/** A creature made with the same name replaces the one before it. */
export function saveCustom(
  core: Pick<Core, 'saveTable'>,
  room: Room,
  given: unknown[],
): Answer<{ added: number }> {
  const cleaned = given.slice(0, MAX_SAVED_AT_ONCE).flatMap((raw) => cleanCreature(raw) ?? [])
  const own = [...room.customMonsters]
  for (const creature of cleaned) {
    const place = own.findIndex(({ key }) => key === creature.key)
    if (place < 0) own.push(creature)
    else own[place] = creature
  }
  const length = lengthOf(own)
  if (length > MAX_OWN_CREATURES && length > lengthOf(room.customMonsters)) {
    return refuse(
      'This table can’t hold more creatures of its own. One with the name of another takes its place.',
    )
  }
  room.customMonsters = own
  core.saveTable(room)
  return { ok: true, added: cleaned.length }
}

const lengths = new WeakMap<Creature, number>()

/** Of all of them, written out. */
function lengthOf(creatures: readonly Creature[]): number {
  let sum = 0
  for (const creature of creatures) {
    const length = lengths.get(creature) ?? JSON.stringify(creature).length
    lengths.set(creature, length)
    sum += length
  }
  return sum
}

/** Only text counts as text here: a number in its place is a slip, not a name. */
const words = (value: unknown, length = 200) =>
  typeof value === 'string' ? text(value, length) : ''

function whole(value: unknown, min: number, max: number, fallback: number): number {
  const read = value === null || value === '' ? 0 : number(value)
  return read === null ? fallback : clamp(Math.floor(read), min, max)
}

const diceOf = (value: unknown) => {
  const dice = words(value).replace(/\s/g, '')
  return DAMAGE_DICE.test(dice) ? dice : ''
}

const typesOf = (value: unknown) =>
  [...new Set(list(value).map((type) => words(type)))].filter((type) => DAMAGE_TYPES.includes(type))

const entries = (value: unknown): Untrusted[] =>
  list(value)
    .slice(0, MAX_ENTRIES)
    .map((each) => (isRecord(each) ? each : {}))

/** What a browser sent as a creature, with every number held to its bounds; null without a name. */
export function cleanCreature(raw: unknown): Creature | null {
  if (!isRecord(raw)) return null
  const name = words(raw.name, MAX_CREATURE_NAME).trim()
  if (!name) return null
  const saves = isRecord(raw.saves) ? raw.saves : {}
  return {
    key: keyFor(name),
    name,
    type: words(raw.type, 80) || 'Custom creature',
    ac: whole(raw.ac, ...CREATURE_RANGES.ac, 10),
    initiative: whole(raw.initiative, ...CREATURE_RANGES.bonus, 0),
    hp: whole(raw.hp, ...CREATURE_RANGES.hp, 10),
    hpDice: diceOf(raw.hpDice),
    speed: words(raw.speed, 80),
    saves: Object.fromEntries(
      ABILITIES.map((ability) => [ability, whole(saves[ability], ...CREATURE_RANGES.bonus, 0)]),
    ),
    resistances: typesOf(raw.resistances),
    immunities: typesOf(raw.immunities),
    vulnerabilities: typesOf(raw.vulnerabilities),
    cr: words(raw.cr, 10),
    traits: entries(raw.traits).map((trait) => ({
      name: words(trait.name, 60),
      text: words(trait.text, 1000),
    })),
    actions: entries(raw.actions).map(cleanAction),
  }
}

/** Names of another script have no letters for a key, and would all replace one another. */
function keyFor(name: string): string {
  const letters = name.replace(/[^A-Za-z0-9]/g, '')
  const named = /[A-Za-z]/.test(letters) || !/[^\p{ASCII}]/u.test(name)
  const rest = named ? letters : createHash('sha256').update(name).digest('hex')
  return `custom${rest}`.slice(0, 50)
}

function cleanAction(raw: Untrusted): CreatureAction {
  const action: CreatureAction = {
    name: words(raw.name, MAX_CREATURE_NAME) || 'Action',
    text: words(raw.text, 1000),
  }
  const { attack, save } = raw
  if (isRecord(attack) && number(attack.bonus) !== null) {
    action.attack = {
      kind: words(attack.kind, 20) || 'Melee',
      bonus: whole(attack.bonus, ...CREATURE_RANGES.bonus, 0),
    }
  }
  const damage = list(raw.damage)
    .filter(isRecord)
    .map((each) => ({ dice: diceOf(each.dice), type: words(each.type) }))
    .filter(({ dice, type }) => dice && DAMAGE_TYPES.includes(type))
    .slice(0, MAX_DAMAGE_TYPES)
  if (damage.length > 0) action.damage = damage
  if (isRecord(save) && ABILITIES.includes(words(save.ability))) {
    action.save = {
      ability: words(save.ability),
      dc: whole(save.dc, 1, 30, 10),
      half: save.half === true,
    }
  }
  return action
}
