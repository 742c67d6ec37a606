// A press of a roll button on a sheet. The page says which button; everything else is the server's: the
// numbers, advantage, the dice, what is used up, and whether it hits. Nothing is rolled, spent or drawn before
// the last refusal is past.
import { catalogEntry } from '../../engine/character/pack-index.ts'
import { buildListRoll, buildRoll } from '../../engine/index.ts'
import type {
  BuiltListRoll,
  BuiltRoll,
  Consume,
  Pack,
  Sheet,
  SheetRow,
} from '../../engine/types.ts'
import { list, record, text, type Untrusted } from '../../ground/input/read.ts'
import { certainFailure, explain, kindsOf } from '../combat/advantage.ts'
import { effectForRoll } from '../combat/animations.ts'
import { openSave } from '../combat/judge.ts'
import type { TargetedPlan, TargetedRoll } from '../core.ts'
import { countHits } from '../dice/hits.ts'
import { cantRoll, rollFormula } from '../dice/roll.ts'
import { MAX_ROLL_LABEL, speaker } from '../tables/announce.ts'
import type { Seat } from '../tables/room.ts'
import { heldBy } from '../tables/seats.ts'
import { spellOf } from './cast.ts'
import { changeCharacter, withValues } from './change-character.ts'
import type { Deed, SheetCore } from './deed.ts'

const MAX_STAT_LABEL = 40
const MAX_RIDERS = 10
const HEALED_NOBODY = 'Aimed at nobody, so nobody was healed. Add the hit points by hand.'

interface Asked {
  pack: Pack
  sheet: Sheet
  target: Untrusted
  row: SheetRow | null
  mode: string | null
  riders: string[]
  castLevel: number | null
}

interface Built {
  roll: BuiltRoll
  /** Only for the roll of a list's row. */
  listRoll: BuiltListRoll | null
  label: string
}

/** Rolls and announces, or says why not. */
export function rollFor(core: SheetCore, deed: Deed, payload: Untrusted): string | null {
  const { room, by, owner } = deed
  const held = heldBy(core, room, owner)
  if (!held) {
    return owner === by
      ? 'Make a character first — open the Character panel.'
      : `${owner.name} has no character yet.`
  }
  const { pack, character } = held
  const secret = payload.secret === true
  if (secret && !by.isGM) return 'Only the GM can roll in secret.'
  const sheet = core.resolveCharacter(pack, character)
  const target = record(payload.target)
  const isList = target.kind === 'list'
  const row = isList ? rowOf(sheet, target) : null
  const targetId = typeof payload.targetId === 'string' ? payload.targetId : null
  const ranged = row?.values.ranged === true
  const advantage = core.encounters.advantageFor(room, owner, {
    roll: { kinds: kindsOf(target, pack, core.rulesFor(pack)), ...(isList && { ranged }) },
    targetId,
    facts: core.situationsFor(room, owner, targetId, ranged),
  })
  const built = build({
    pack,
    sheet,
    target,
    row,
    mode: advantage.mode,
    riders: list(payload.riders)
      .filter((rider) => typeof rider === 'string')
      .slice(0, MAX_RIDERS),
    castLevel: row && paidLevel(owner, target.list, row),
  })
  if (typeof built === 'string') return built
  const { roll, listRoll, label } = built
  const consume = listRoll?.consume
  if (consume && consume.have < consume.amount) {
    return `${label.split(' · ')[0] || 'That'} is out of ammunition — add more on the weapon first.`
  }

  const plan: TargetedPlan =
    targetId !== null && listRoll
      ? core.encounters.targeted(room, by, {
          targetId,
          kind: listRoll.kind,
          notation: listRoll.notation,
          save: listRoll.save,
          damageType: listRoll.damageType,
          damageParts: listRoll.damageParts,
          ...bySource(pack, owner, target, row),
        })
      : { before: { notation: roll.notation, crit: false }, after: () => ({}) }
  if ('refuse' in plan) return plan.refuse
  const rolled = rollFormula(plan.before.notation)
  if ('error' in rolled) return cantRoll(rolled.error)

  const judged = plan.after(rolled)
  if (consume) spend(core, deed, pack, consume)
  if (listRoll && !secret) animate(core, deed, pack, target, row, listRoll, targetId)
  const why = explain(advantage)
  const isSum = judged.outcome || listRoll?.kind.damage || listRoll?.kind.heal
  const hits = isSum ? null : countHits(pack, rolled)
  const notes = [
    certainFailure(advantage)?.why,
    hits?.text,
    listRoll?.kind.heal && !judged.applied && HEALED_NOBODY,
    listRoll?.kind.damage && listRoll.save && !judged.target && openSave(listRoll.save),
  ].filter(Boolean)
  core.broadcast(room, {
    type: 'roll',
    ...speaker(by),
    character: character.name,
    label: label.slice(0, MAX_ROLL_LABEL),
    mode: roll.mode !== null && roll.mode !== pack.rollModes[0]?.name ? roll.mode : null,
    ...(why !== null && { why }),
    ...(listRoll && listRoll.riders.length > 0 && { riders: listRoll.riders }),
    ...rolled,
    ...judged,
    ...(hits && { hits: hits.hits }),
    ...(notes.length > 0 && { text: notes.join(' · ') }),
    secret,
    ...(secret && { ownerSeatId: by.id }),
  })
  return null
}

/** The level of the slot that was spent for this very spell. */
function paidLevel({ lastCast }: Seat, list: unknown, row: SheetRow): number | null {
  if (!lastCast || lastCast.list !== list || lastCast.spell !== spellOf(row)) return null
  return lastCast.level
}

function rowOf(sheet: Sheet, target: Untrusted): SheetRow | null {
  const rows = sheet.lists.find(({ key }) => key === target.list)?.rows ?? []
  return rows.find(({ index }) => index === target.row) ?? null
}

/** The notation and what the roll is called, or why there is none. */
function build({ pack, sheet, target, row, mode, riders, castLevel }: Asked): Built | string {
  const key = text(target.key)
  const template = text(target.template)
  const plain = (context: Record<string, string>, label: string): Built | string => {
    const roll = buildRoll(pack, sheet, template, context, mode)
    return 'error' in roll ? cantRoll(roll.error) : { roll, listRoll: null, label }
  }
  if (target.kind === 'skill') {
    return plain({ skill: key }, sheet.skills.find((skill) => skill.key === key)?.name ?? '')
  }
  if (target.kind === 'stat') {
    const attribute = text(target.attribute)
    const named = text(target.label, MAX_STAT_LABEL)
    return plain(
      { stat: key, ...(attribute && { attribute }) },
      named || (sheet.derived.find((stat) => stat.key === key)?.name ?? ''),
    )
  }
  if (target.kind !== 'list') return 'That roll button doesn’t know what to roll.'
  const roll = buildListRoll(
    pack,
    sheet,
    text(target.list),
    Number.isInteger(target.row) ? Number(target.row) : -1,
    text(target.roll),
    mode,
    riders,
    castLevel === null ? {} : { castLevel },
  )
  if ('error' in roll) return cantRoll(roll.error)
  const atLevel =
    castLevel !== null && (roll.kind.damage || roll.kind.heal) ? ` (level ${castLevel})` : ''
  const label = `${text(row?.values.name) || 'Item'} · ${roll.template}${atLevel}`
  return { roll, listRoll: roll, label }
}

/**
 * What the blow comes from. Its damage waits for a hit where anything the row rolls is an attack; what comes
 * of itself later has nothing to do with that hit, and neither doubles with it nor uses it up.
 */
function bySource(
  pack: Pack,
  owner: Seat,
  target: Untrusted,
  row: SheetRow | null,
): Pick<TargetedRoll, 'source' | 'hasAttack'> {
  const rolls = pack.lists.find(({ key }) => key === target.list)?.rolls ?? []
  const source = `${owner.id}:${text(target.list)}:${row?.index ?? -1}`
  if (rolls.some(({ key, needsHit }) => key === target.roll && !needsHit)) {
    return { source: `${source}:${text(target.roll)}`, hasAttack: false }
  }
  const hasAttack = (row?.rolls ?? []).some(
    ({ key, notation }) =>
      notation !== null && rolls.some((roll) => roll.attack && roll.key === key),
  )
  return { source, hasAttack }
}

/** Takes what the roll used up off the sheet as it stands now: the roll itself may have changed it. */
function spend(core: SheetCore, { room, owner }: Deed, pack: Pack, consume: Consume): void {
  const character = owner.characters[pack.id]
  const rows = character?.lists[consume.list]
  const row = rows?.[consume.row]
  if (!character || !rows || !row) return
  const left = { ...row, [consume.column]: Math.max(0, consume.have - consume.amount) }
  changeCharacter(core, room, owner, {
    ...character,
    lists: withValues(character.lists, {
      [consume.list]: rows.map((each) => (each === row ? left : each)),
    }),
  })
}

function animate(
  core: SheetCore,
  { room, owner }: Deed,
  pack: Pack,
  target: Untrusted,
  row: SheetRow | null,
  { kind }: BuiltListRoll,
  targetId: string | null,
): void {
  const from = pack.lists.find(({ key }) => key === target.list)
  const effect = effectForRoll({
    attack: kind.attack,
    damage: kind.damage,
    casting: from?.casting != null,
    entry: catalogEntry(pack, from?.catalog ?? null, row?.ref) ?? null,
    row,
  })
  if (effect) core.playFx(room, owner, effect, targetId)
}
