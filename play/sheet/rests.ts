// Short and Long Rests. A Short Rest stays open for an hour, so that everybody may spend Hit Dice in it.
import { applyRest } from '../../engine/index.ts'
import type { Character, RestKind } from '../../engine/types.ts'
import { type Answer, refuse, SHORT_REST } from '../../protocol/index.ts'
import { cantRoll, rollFormula } from '../dice/roll.ts'
import { speaker } from '../tables/announce.ts'
import type { Room, Seat } from '../tables/room.ts'
import { type Held, heldBy, NO_CHARACTER } from '../tables/seats.ts'
import { changeCharacter, changeCharacters, withValues } from './change-character.ts'
import { type Deed, type SheetCore, signed } from './deed.ts'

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
  const { sides = 0, bonus = 0 } = sheet.hitDie ?? {}
  if (sides < 1 || sides > 100) return refuse('No hit die yet — choose a class first.')
  const rolled = rollFormula(`1d${sides}`)
  if ('error' in rolled) return refuse(cantRoll(rolled.error))
  const gain = Math.max(rule.minimum, rolled.total + bonus)
  changeCharacter(core, room, owner, {
    ...character,
    resources: withValues(character.resources, {
      [dice.key]: { value: dice.value - 1 },
      [healed.key]: { value: Math.min(healed.max, healed.value + gain) },
    }),
  })
  core.broadcast(room, {
    type: 'roll',
    ...speaker(deed.by),
    character: character.name,
    label: `Hit Die${signed(bonus)} → +${gain} ${healed.name}`,
    ...rolled,
    secret: false,
  })
  return { ok: true, healed: gain }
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
  const rested = new Map<Seat, Character>()
  const lines: string[] = []
  for (const seat of room.seats.values()) {
    const held = heldBy(core, room, seat)
    if (!held || !seatIds.includes(seat.id)) continue
    const { name } = held.character
    const pool = core
      .resolveCharacter(pack, held.character)
      .resources.find(({ key }) => key === heals)
    if (pool && pool.value <= 0) lines.push(`${name} is at 0 ${pool.name} and can't rest`)
    else if (kind === 'short') resting.push({ id: seat.id, name })
    else {
      const { character, restored } = afterRest(core, held, kind)
      rested.set(seat, character)
      lines.push(`${name}: ${restored}`)
    }
  }
  if (kind === 'short') {
    const ids = resting.map(({ id }) => id)
    room.shortRest =
      ids.length > 0 ? { seats: ids, pending: [...ids], until: Date.now() + SHORT_REST } : null
    const names = resting.map(({ name }) => name).join(', ')
    lines.unshift(names ? `${names} rest` : 'Nobody can rest')
  }
  changeCharacters(core, room, rested)
  core.pushRoom(room)
  const title = kind === 'short' ? 'Short Rest' : 'Long Rest'
  const open = resting.length > 0 ? ' Spend Hit Dice or pass in the rest menu.' : ''
  const text = `${[title, ...lines].join('. ')}.${open}`
  core.broadcast(room, { type: 'system', text })
  return { ok: true, rested: kind === 'short' ? resting.length : lines.length }
}

/** A character with the benefits of a rest, and in words what came back. */
function afterRest(
  core: SheetCore,
  { pack, character: tired }: Held,
  kind: RestKind,
): { character: Character; restored: string } {
  const sheet = core.resolveCharacter(pack, tired)
  const { character, changes } = applyRest(pack, tired, kind, sheet)
  const back = changes.map(({ name, to, max }) => `${name} ${to}/${max}`)
  return { character, restored: back.join(', ') || 'nothing else to restore' }
}

export function leaveShortRest(core: SheetCore, room: Room, seat: Seat): Answer {
  const { shortRest } = room
  if (!core.packFor(room.systemId) || !shortRest?.pending.includes(seat.id)) {
    return refuse('You’re not in a Short Rest.')
  }
  const pending = shortRest.pending.filter((id) => id !== seat.id)
  room.shortRest = pending.length > 0 ? { ...shortRest, pending } : null
  finishShortRest(core, room, [seat])
  return { ok: true }
}

export function endShortRest(core: SheetCore, room: Room): Answer {
  const pending = new Set(room.shortRest?.pending)
  room.shortRest = null
  finishShortRest(
    core,
    room,
    [...room.seats.values()].filter(({ id }) => pending.has(id)),
  )
  core.broadcast(room, { type: 'system', text: 'The Short Rest is over.' })
  return { ok: true }
}

/** Gives those who are no longer pending what the Short Rest brings. */
function finishShortRest(core: SheetCore, room: Room, seats: Seat[]): void {
  const rested = new Map<Seat, Character>()
  const said: string[] = []
  for (const seat of seats) {
    const held = heldBy(core, room, seat)
    if (!held) continue
    const { character, restored } = afterRest(core, held, 'short')
    rested.set(seat, character)
    said.push(`${held.character.name} finishes the Short Rest: ${restored}.`)
  }
  changeCharacters(core, room, rested)
  core.pushRoom(room)
  for (const text of said) core.broadcast(room, { type: 'system', text })
}
