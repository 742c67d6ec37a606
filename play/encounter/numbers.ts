// A combatant's numbers as they are now. A monster has its own; a player's character is read from its sheet
// every time, so that damage shows there at once.
import { catalogEntry } from '../../engine/character/pack-index.ts'
import type { Character, Pack, Sheet } from '../../engine/types.ts'
import { isRecord, list, text } from '../../ground/input/read.ts'
import { DAMAGE_TYPES } from '../../protocol/index.ts'
import type { CombatRules } from '../combat/types.ts'
import type { CharacterCombatant, Combatant, CombatEffect } from '../tables/room.ts'
import { type Room, type Seat, seatById } from '../tables/room.ts'
import { heldBy } from '../tables/seats.ts'
import { USUAL_AC } from './creature.ts'
import { type EncounterCore, effectEntry } from './tracker.ts'

type NumbersCore = Pick<EncounterCore, 'packFor' | 'rulesFor' | 'resolveCharacter'>

export interface CombatNumbers {
  name: string
  ac: number
  hp: number
  maxHp: number
  /** The bonus, not a roll. */
  initiative: number
  saves: Record<string, number>
  resistances: string[]
  immunities: string[]
  vulnerabilities: string[]
  /** Whose character it is. */
  pc?: { seat: Seat; pack: Pack; character: Character; sheet: Sheet }
}

const NAMED = DAMAGE_TYPES.map((type) => ({ type, word: new RegExp(`\\b${type}\\b`, 'i') }))

/** The damage types that a text names as whole words. */
export function typesIn(words: string): string[] {
  return NAMED.filter(({ word }) => word.test(words)).map(({ type }) => type)
}

/** Null for a character whose seat, sheet or game system is gone. */
export function numbersOf(core: NumbersCore, room: Room, who: Combatant): CombatNumbers | null {
  if (who.kind === 'pc') return pcNumbers(core, room, who)
  const { creature } = who
  return {
    name: who.name,
    ac: creature.ac,
    hp: who.hp,
    maxHp: who.maxHp,
    initiative: creature.initiative,
    saves: creature.saves,
    resistances: merged(creature.resistances, effectResistances(core, room, who)),
    immunities: creature.immunities,
    vulnerabilities: creature.vulnerabilities,
  }
}

function pcNumbers(core: NumbersCore, room: Room, who: CharacterCombatant): CombatNumbers | null {
  const seat = seatById(room, who.seatId)
  const held = seat && heldBy(core, room, seat)
  const rules = held && core.rulesFor(held.pack)
  if (!rules) return null
  const { pack, character } = held
  const sheet = core.resolveCharacter(pack, character)
  const value = (key: string) => {
    const read = sheet.values[key]
    return typeof read === 'number' ? read : 0
  }
  const hitPoints = sheet.resources.find(({ key }) => key === rules.hitPoints)
  return {
    name: character.name,
    ac: value(rules.armorClass) || USUAL_AC,
    hp: hitPoints?.value ?? 0,
    maxHp: hitPoints?.max ?? 0,
    initiative: value(rules.initiative),
    saves: Object.fromEntries(
      Object.entries(rules.saves).map(([ability, key]) => [ability, value(key)]),
    ),
    resistances: merged(sheetResistances(pack, rules, sheet), effectResistances(core, room, who)),
    immunities: [],
    vulnerabilities: [],
    pc: { seat, pack, character, sheet },
  }
}

function merged(own: string[], fromEffects: string[]): string[] {
  return [...new Set([...own, ...fromEffects])]
}

/** What a character resists by itself: through a choice such as its species, or a feature marked so. */
function sheetResistances(pack: Pack, { resistanceSources }: CombatRules, sheet: Sheet): string[] {
  const chosen = resistanceSources.fields.flatMap(({ field, prop }) => {
    const catalog = pack.fields.find(({ key }) => key === field)?.catalog
    const value = sheet.fields.find(({ key }) => key === field)?.value
    return texts(catalogEntry(pack, catalog ?? null, value)?.[prop])
  })
  const marked = resistanceSources.tags.flatMap(({ list: key, tag }) =>
    (sheet.lists.find((each) => each.key === key)?.rows ?? [])
      .flatMap((row) => row.tags)
      .filter(({ on, ref }) => on && ref === tag)
      .flatMap(({ note }) => typesIn(note)),
  )
  return [...chosen, ...marked]
}

function effectResistances(core: NumbersCore, room: Room, who: Combatant): string[] {
  return (who.effects ?? []).flatMap((effect: CombatEffect) => {
    const entry = effectEntry(core, room, effect)
    if (!isRecord(entry)) return toldResistances(effect)
    return 'resistances' in entry ? texts(entry.resistances) : typesIn(effect.note ?? '')
  })
}

/** "A save to resist 1d6 fire" asks for a roll, and "loses fire resistance" takes one away. */
const SPEAKS_AGAINST =
  /\bto resist\b|(?:\b(?:no|not|loses?|without|ignores?)\b|n['’]t\b)[^,]*\bresist/i

const ONLY_TYPES = new RegExp(`^(?:\\W|and|${DAMAGE_TYPES.join('|')})+$`, 'i')

/** Of what somebody typed: "Burning: 1d6 fire each turn" resists nothing. */
function toldResistances({ name, note = '' }: CombatEffect): string[] {
  const speaksOfIt = (words: string) => /\bresist/i.test(words) && !SPEAKS_AGAINST.test(words)
  if (speaksOfIt(name)) return typesIn(`${name}: ${note}`)
  if (ONLY_TYPES.test(note) && !/resist|vulnerab/i.test(name)) return typesIn(note)
  return note.split(/[.;]/).filter(speaksOfIt).flatMap(typesIn)
}

const texts = (value: unknown) =>
  list(value)
    .map((each) => text(each))
    .filter(Boolean)
