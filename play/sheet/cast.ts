import type { SheetRow } from '../../engine/types.ts'
import { number, text, type Untrusted } from '../../ground/input/read.ts'
import { type Answer, refuse } from '../../protocol/index.ts'
import { effectForCast } from '../combat/animations.ts'
import { heldBy, NO_CHARACTER } from '../tables/seats.ts'
import { changeCharacter, withValues } from './change-character.ts'
import type { Deed, SheetCore } from './deed.ts'

const HIGHEST_SLOT = 9

/** What a row is, wherever it stands: it moves up when one above it is deleted. */
export function spellOf({ ref, values }: SheetRow): string {
  return ref ?? text(values.name)
}

/** Spends the slot. What the spell does is rolled afterwards, at the level that was paid for. */
export function cast(core: SheetCore, deed: Deed, payload: Untrusted): Answer<{ level: number }> {
  const { room, owner } = deed
  const held = heldBy(core, room, owner)
  if (!held) return NO_CHARACTER
  const { pack, character } = held
  const list = pack.lists.find(({ key, casting }) => casting && key === payload.list)
  if (!list?.casting) return refuse('That list has no spells to cast.')
  const sheet = core.resolveCharacter(pack, character)
  const row = sheet.lists
    .find(({ key }) => key === list.key)
    ?.rows.find(({ index }) => index === payload.row)
  if (!row) return refuse('That spell isn’t on your sheet any more.')

  const { levelColumn, slotPrefix, pactSlots, pactLevel } = list.casting
  const spell = text(row.values.name) || 'That spell'
  const own = Math.floor(number(row.values[text(levelColumn)]) ?? 0)
  if (own <= 0) return refuse('Cantrips don’t use spell slots — just roll.')
  const byPact = payload.pact === true && text(pactSlots) !== ''
  const level = byPact
    ? Math.floor(number(sheet.values[text(pactLevel)]) ?? 0)
    : Math.floor(number(payload.level) ?? 0) || own
  if (byPact && level < own) {
    return refuse(`Your pact slots are level ${level}; ${spell} needs level ${own}.`)
  }
  if (!byPact && (level < own || level > HIGHEST_SLOT)) {
    return refuse(`${spell} can be cast with a slot of level ${own} to ${HIGHEST_SLOT}.`)
  }
  const slotKey = byPact ? text(pactSlots) : `${text(slotPrefix)}${level}`
  const slots = sheet.resources.find(({ key }) => key === slotKey)
  if (!slots) return refuse(`No level ${level} slots left.`)
  if (slots.value <= 0) return refuse(`No ${slots.name.toLowerCase()} left.`)

  const left = slots.value - 1
  owner.lastCast = { list: list.key, spell: spellOf(row), level }
  changeCharacter(core, room, owner, {
    ...character,
    resources: withValues(character.resources, { [slots.key]: { value: left } }),
  })
  const higher = level > own ? ` at level ${level}` : ''
  core.broadcast(room, {
    type: 'system',
    text: `${character.name} casts ${spell}${higher} (${slots.name.toLowerCase()}: ${left} left).`,
  })
  core.playFx(room, owner, effectForCast(), null)
  return { ok: true, level }
}
