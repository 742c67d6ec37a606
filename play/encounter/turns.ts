import { type Answer, refuse } from '../../protocol/index.ts'
import { withBonus } from '../combat/judge.ts'
import { rollFormula } from '../dice/roll.ts'
import { type Combatant, type Room, type Seat, seatById } from '../tables/room.ts'
import { forcedRoll } from './advantage-for.ts'
import { changed } from './changed.ts'
import { numbersOf } from './numbers.ts'
import { changesSightOrSize, type EncounterCore, encounterOf, packOf } from './tracker.ts'
import { visibleEffects } from './views.ts'

const nameOf = (core: EncounterCore, room: Room, who: Combatant) =>
  numbersOf(core, room, who)?.name ?? who.name

/** Rolls for everybody and starts again at the first round. */
export function rollInitiative(core: EncounterCore, room: Room, bySeat: Seat): Answer {
  const rules = core.rulesFor(packOf(core, room))
  if (!rules) return refuse('This game system has no combat rules.')
  const encounter = encounterOf(room)
  const reasons = new Map<Combatant, string>()
  for (const who of encounter.combatants) {
    const bonus = Math.floor(numbersOf(core, room, who)?.initiative ?? 0)
    const { swap, why } = forcedRoll(core, room, who, ['init'])
    const rolled = rollFormula(withBonus(rules.initiativeDie, bonus, swap))
    who.initiative = 'error' in rolled ? 0 : rolled.total
    if (why !== null) reasons.set(who, ` (${why})`)
    who.initiativeBonus = bonus
  }
  encounter.combatants.sort(
    (a, b) =>
      (b.initiative ?? 0) - (a.initiative ?? 0) ||
      (b.initiativeBonus ?? 0) - (a.initiativeBonus ?? 0),
  )
  encounter.round = 1
  encounter.turn = encounter.combatants.length > 0 ? 0 : -1
  const order = encounter.combatants
    .map((who) => `${nameOf(core, room, who)} ${who.initiative}${reasons.get(who) ?? ''}`)
    .join(', ')
  core.broadcast(room, { type: 'system', text: `${bySeat.name} rolled initiative: ${order}.` })
  changed(core, room)
  signalTurn(core, room)
  return { ok: true }
}

/** `endedId` is whose turn it ends: a player and a GM may end the same one at the same moment. */
export function nextTurn(core: EncounterCore, room: Room, endedId?: string): void {
  const encounter = encounterOf(room)
  if (encounter.combatants.length === 0) return
  if (endedId && endedId !== encounter.combatants[encounter.turn]?.id) return
  const reaction = core.rulesFor(packOf(core, room))?.reaction
  encounter.turn += 1
  if (encounter.turn >= encounter.combatants.length) {
    encounter.turn = 0
    encounter.round += 1
    runOut(core, room)
    if (reaction?.per === 'round') {
      for (const who of encounter.combatants) who.reactionUsed = false
    }
  }
  const now = encounter.combatants[encounter.turn]
  if (!now) return
  if (reaction?.per === 'turn') now.reactionUsed = false
  core.broadcast(room, {
    type: 'system',
    text: `Round ${encounter.round}: ${nameOf(core, room, now)}’s turn.`,
  })
  changed(core, room)
  signalTurn(core, room)
}

/** A round is over: effects that had one left end, and the table hears of those it could see. */
function runOut(core: EncounterCore, room: Room): void {
  let mapChanged = false
  const ended = encounterOf(room).combatants.flatMap((who) => {
    const seen = new Set(visibleEffects(core, room, who, false))
    const left = (who.effects ?? []).map((effect) =>
      effect.rounds === undefined ? effect : { ...effect, rounds: effect.rounds - 1 },
    )
    const over = (who.effects ?? []).filter(({ rounds }) => rounds !== undefined && rounds <= 1)
    mapChanged ||= over.some((effect) => changesSightOrSize(core, room, effect))
    if (who.effects) who.effects = left.filter(({ rounds }) => rounds === undefined || rounds > 0)
    const names = over.filter((effect) => seen.has(effect)).map(({ name }) => name)
    return names.length > 0 ? [`${nameOf(core, room, who)}: ${names.join(', ')}`] : []
  })
  if (ended.length > 0) {
    core.broadcast(room, { type: 'system', text: `Effects ended — ${ended.join('; ')}.` })
  }
  if (mapChanged) core.pushRoom(room)
}

export function endTurn(core: EncounterCore, room: Room, seat: Seat, combatantId?: string): Answer {
  const { combatants, turn } = encounterOf(room)
  const now = combatants[turn]
  if (!now) return refuse('Nobody’s turn yet — roll initiative first.')
  const own = now.kind === 'pc' && now.seatId === seat.id
  if (!seat.isGM && !own) return refuse('It isn’t your turn.')
  nextTurn(core, room, combatantId)
  return { ok: true }
}

/** Tells the player whose turn it is; a monster's turn signals nobody. */
function signalTurn(core: EncounterCore, room: Room): void {
  const { combatants, round, turn } = encounterOf(room)
  const now = combatants[turn]
  if (now?.kind !== 'pc') return
  const socketId = seatById(room, now.seatId)?.socketId
  if (!socketId) return
  core.io.to(socketId).emit('turn', { round, combatantId: now.id, name: nameOf(core, room, now) })
}
