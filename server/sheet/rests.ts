// Short and Long Rests. A Short Rest stays open for an hour, so that everybody may spend Hit Dice in it.
import { applyRest, evaluateFormula, FormulaError } from '../../engine/index.ts'
import type { FormulaNode, RestKind, Scope } from '../../engine/types.ts'
import { type Answer, refuse } from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import { rollFormula } from '../dice/roll.ts'
import type { Room, Seat } from '../tables/room.ts'
import {
  type Deed,
  heldBy,
  NO_CHARACTER,
  type SheetCore,
  signed,
  speaker,
  store,
  withValues,
} from './changed.ts'

const HOUR = 60 * 60_000

export function spendHitDie(
  core: SheetCore,
  deed: Deed,
  { byGM }: { byGM: boolean },
): Answer<{ healed: number }> {
  const { room, owner } = deed
  const rule = core.packFor(room.systemId)?.rests?.hitDice
  if (!rule) return refuse('This game system has no Hit Dice to spend.')
  const held = heldBy(core, room, owner)
  if (!held) return NO_CHARACTER
  const { pack, character } = held
  const rest = room.shortRest
  const resting = rest && Date.now() < rest.until && rest.pending.includes(owner.id)
  if (!byGM && !resting) {
    return refuse('Hit Dice are spent during a Short Rest — the GM starts one.')
  }
  const sheet = core.resolveCharacter(pack, character)
  const dice = sheet.resources.find(({ key }) => key === rule.resource)
  const healed = sheet.resources.find(({ key }) => key === rule.heals)
  if (!dice || dice.value <= 0) {
    return refuse(`${character.name} has no ${dice?.name ?? 'Hit Dice'} left.`)
  }
  if (!healed || healed.value >= healed.max) {
    return refuse(`${character.name} is already at full ${healed?.name ?? rule.heals}.`)
  }
  const sides = wholeValue(rule.die, sheet.scope)
  if (sides < 1 || sides > 100) return refuse('No hit die yet — choose a class first.')
  const bonus = wholeValue(rule.bonus, sheet.scope)
  const rolled = rollFormula(`1d${sides}`)
  if ('error' in rolled) return refuse(`Can’t roll that: ${rolled.error}`)
  const gain = Math.max(rule.minimum, rolled.total + bonus)
  store(core, deed, pack, {
    ...character,
    resources: withValues(character.resources, {
      [dice.key]: { value: dice.value - 1 },
      [healed.key]: { value: Math.min(healed.max, healed.value + gain) },
    }),
  })
  core.broadcast(room, {
    type: 'roll',
    ...speaker(deed),
    character: character.name,
    label: `Hit Die${signed(bonus)} → +${gain} ${healed.name}`,
    ...rolled,
    secret: false,
  })
  return { ok: true, healed: gain }
}

function wholeValue(node: FormulaNode, scope: Scope): number {
  try {
    return Math.floor(Number(evaluateFormula(node, scope, { onMissing: 'zero' })))
  } catch (fault) {
    if (fault instanceof FormulaError) return 0
    throw fault
  }
}

export function rest(
  core: SheetCore,
  room: Room,
  kind: RestKind,
  seatIds: string[],
): Answer<{ rested: number }> {
  const pack = core.packFor(room.systemId)
  if (!pack) return refuse('No game system.')
  const heals = pack.rests?.hitDice?.heals
  const resting: { id: string; name: string }[] = []
  const lines: string[] = []
  for (const seat of room.seats.values()) {
    const character = seat.characters[pack.id]
    if (!character || !seatIds.includes(seat.id)) continue
    const pool = core.resolveCharacter(pack, character).resources.find(({ key }) => key === heals)
    if (pool && pool.value <= 0) {
      lines.push(`${character.name} is at 0 ${pool.name} and can't rest`)
    } else if (kind === 'short') resting.push({ id: seat.id, name: character.name })
    else lines.push(`${character.name}: ${finishRest(core, room, seat, kind)}`)
  }
  if (kind === 'short') {
    const ids = resting.map(({ id }) => id)
    room.shortRest =
      ids.length > 0 ? { seats: ids, pending: [...ids], until: Date.now() + HOUR } : null
    const names = resting.map(({ name }) => name).join(', ')
    lines.unshift(names ? `${names} rest` : 'Nobody can rest')
  }
  core.pushRoom(room)
  const title = kind === 'short' ? 'Short Rest' : 'Long Rest'
  const open = resting.length > 0 ? ' Spend Hit Dice or pass in the rest menu.' : ''
  core.broadcast(room, { type: 'system', text: `${[title, ...lines].join('. ')}.${open}` })
  return { ok: true, rested: kind === 'short' ? resting.length : lines.length }
}

/** Gives a character the benefits of a rest, and says what came back. */
export function finishRest(core: SheetCore, room: Room, seat: Seat, kind: RestKind): string {
  const held = heldBy(core, room, seat)
  if (!held) return 'nothing else to restore'
  const { character, changes } = applyRest(held.pack, held.character, kind)
  store(core, { room, owner: seat }, held.pack, character)
  return (
    changes.map(({ name, to, max }) => `${name} ${to}/${max}`).join(', ') ||
    'nothing else to restore'
  )
}

export function leaveShortRest(core: SheetCore, room: Room, seat: Seat): Answer {
  const open = room.shortRest
  if (!core.packFor(room.systemId) || !open?.pending.includes(seat.id)) {
    return refuse('You’re not in a Short Rest.')
  }
  const pending = open.pending.filter((id) => id !== seat.id)
  room.shortRest = pending.length > 0 ? { ...open, pending } : null
  const held = heldBy(core, room, seat)
  const restored = held && finishRest(core, room, seat, 'short')
  core.pushRoom(room)
  if (held) {
    core.broadcast(room, {
      type: 'system',
      text: `${held.character.name} finishes the Short Rest: ${restored}.`,
    })
  }
  return { ok: true }
}

export function endShortRest(core: SheetCore & Pick<Core, 'pushRoom'>, room: Room): Answer {
  const pending = new Set(room.shortRest?.pending)
  for (const seat of room.seats.values()) {
    if (pending.has(seat.id)) leaveShortRest(core, room, seat)
  }
  room.shortRest = null
  core.pushRoom(room)
  core.broadcast(room, { type: 'system', text: 'The Short Rest is over.' })
  return { ok: true }
}
