// The fight as a GM and as a player may see it. No monster's number is ever in a player's.
import type { CombatantView, EffectView, EncounterView, HealthBand } from '../../protocol/index.ts'
import { healthBand } from '../combat/health.ts'
import { keepsUp } from '../connection/backlog.ts'
import { isByCode, MAX_BY_CODE } from '../seating/handshake.ts'
import {
  type Combatant,
  type CombatEffect,
  connectionsOf,
  type Room,
  seatById,
} from '../tables/room.ts'
import { fitting } from './by-code.ts'
import { numbersOf } from './numbers.ts'
import { type EncounterCore, effectEntry, encounterOf, packOf } from './tracker.ts'

/** Of somebody whose numbers are gone. */
const UNKNOWN: HealthBand = { name: 'Unknown', color: '#8b8794' }

type ViewCore = Pick<EncounterCore, 'packFor' | 'rulesFor' | 'resolveCharacter'>

export function view(core: ViewCore, room: Room, forGM: boolean): EncounterView {
  const { round, turn, combatants } = encounterOf(room)
  return {
    round,
    turn,
    combatants: combatants.map((who, place) =>
      combatantView(core, room, who, place === turn, forGM),
    ),
  }
}

/** Everybody connected gets one of the two views, each written once. */
export function push(core: ViewCore & Pick<EncounterCore, 'io' | 'encounters'>, room: Room): void {
  const again = () => core.encounters.push(room)
  for (const isGM of [true, false]) {
    const pages = connectionsOf(room, { isGM })
    const to = pages.filter((page) => keepsUp(core.io, page, 'encounter', again))
    if (to.length === 0) continue
    const whole = view(core, room, isGM)
    const byCode = to.filter((page) => isByCode(core.io, page))
    const others = to.filter((page) => !byCode.includes(page))
    if (others.length > 0) core.io.to(others).emit('encounter', whole)
    if (byCode.length > 0) core.io.to(byCode).emit('encounter', fitting(whole, MAX_BY_CODE))
  }
}

function combatantView(
  core: ViewCore,
  room: Room,
  who: Combatant,
  isTurn: boolean,
  forGM: boolean,
): CombatantView {
  const numbers = numbersOf(core, room, who)
  const rules = core.rulesFor(packOf(core, room))
  const health = numbers ? healthBand(rules, numbers.hp, numbers.maxHp) : UNKNOWN
  const seen: CombatantView = {
    id: who.id,
    kind: who.kind,
    name: numbers?.name ?? who.name,
    seatId: who.kind === 'pc' ? who.seatId : null,
    initiative: who.initiative,
    isTurn,
    status: health.name,
    statusColor: health.color,
    down: numbers !== null && numbers.hp <= 0,
    effects: visibleEffects(core, room, who, forGM).map(effectView),
    reactionUsed: who.reactionUsed === true,
  }
  // A character's resistances are public; a monster's are the GM's.
  if (who.kind === 'pc' && numbers) seen.resistances = numbers.resistances
  if (!forGM) return seen
  return {
    ...seen,
    hp: numbers?.hp ?? 0,
    maxHp: numbers?.maxHp ?? 0,
    ac: numbers?.ac ?? 0,
    creature: who.kind === 'monster' ? creatureView(who, numbers?.resistances ?? []) : null,
  }
}

function creatureView(
  { creature }: Extract<Combatant, { kind: 'monster' }>,
  resistances: string[],
): NonNullable<CombatantView['creature']> {
  const actions = [...creature.actions, ...(creature.bonusActions ?? [])]
  return {
    type: creature.type,
    cr: creature.cr,
    speed: creature.speed,
    actions: actions.map(({ name, text, attack, damage, save }, index) => ({
      index,
      name,
      text,
      attack: attack ?? null,
      damage: damage ?? null,
      save: save ?? null,
    })),
    traits: creature.traits,
    resistances,
    immunities: creature.immunities,
  }
}

function effectView({ id, kind, ref, name, note, rounds, sourceName }: CombatEffect): EffectView {
  return {
    id,
    kind,
    ref: ref ?? null,
    name,
    note: note ?? '',
    rounds: rounds ?? null,
    source: sourceName,
  }
}

/**
 * What the GM puts on a monster stays with the GMs, unless anybody could see it. The same rule decides what the
 * table is told of.
 */
export function visibleEffects(
  core: Pick<EncounterCore, 'packFor' | 'rulesFor'>,
  room: Room,
  who: Combatant,
  forGM: boolean,
): CombatEffect[] {
  const effects = who.effects ?? []
  if (forGM || who.kind === 'pc') return effects
  return effects.filter(
    (effect) =>
      seatById(room, effect.sourceSeatId)?.isGM !== true ||
      effectEntry(core, room, effect)?.obvious === true,
  )
}
