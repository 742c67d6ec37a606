// A roll aimed at somebody in the fight. The page names the target and the roll; whether it hits, what the save
// was and how much lands is judged here, and nobody but the GM learns the numbers behind it.
import { own } from '../../engine/records.ts'
import type { RollSave } from '../../engine/types.ts'
import { steadyNow } from '../../ground/clock.ts'
import { clamp } from '../../ground/input/read.ts'
import type { DiceTerm, Judgement, RollResult } from '../../protocol/index.ts'
import { healthWord } from '../combat/health.ts'
import { damageTaken, judgeAttack, multiplyDice, rollSave } from '../combat/judge.ts'
import type { CombatRules } from '../combat/types.ts'
import type { TargetedPlan, TargetedRoll } from '../core.ts'
import { changeCharacter, withValues } from '../sheet/change-character.ts'
import type { Combatant, Room, Seat } from '../tables/room.ts'
import { forcedRoll } from './advantage-for.ts'
import { healthChanged } from './changed.ts'
import { type CombatNumbers, numbersOf } from './numbers.ts'
import { combatantById, type EncounterCore, packOf } from './tracker.ts'

/** How long an attack waits for its damage. */
const ATTACK_COUNTS_MS = 10 * 60_000

/** The pool of temporary hit points, in games that have some. */
const TEMPORARY = 'tempHp'

export function targeted(
  core: EncounterCore,
  room: Room,
  roller: Seat,
  roll: TargetedRoll,
): TargetedPlan {
  const rules = core.rulesFor(packOf(core, room))
  const target = combatantById(room, roll.targetId)
  const numbers = target && numbersOf(core, room, target)
  // Nobody there to be judged: an ordinary roll.
  if (!rules || !target || !numbers) {
    return { before: { notation: roll.notation, crit: false }, after: () => ({}) }
  }
  const hit = recentAttack(roller, roll)
  const needsHit = roll.kind.damage && !roll.save && roll.hasAttack
  if (needsHit && !hit) {
    return {
      refuse: `Roll the attack against ${target.name} first — damage only lands on a hit.`,
    }
  }
  if (needsHit && hit?.outcome === 'miss') {
    return { refuse: `That attack missed ${numbers.name} — no damage.` }
  }
  const crit = roll.kind.damage && hit?.outcome === 'crit'
  const notation = crit ? multiplyDice(roll.notation, rules.critDiceMultiplier) : roll.notation
  return {
    before: { notation, crit },
    after: (result) => judge({ core, room, roller, roll, rules, target, crit }, result),
  }
}

function recentAttack(roller: Seat, { targetId, source }: TargetedRoll): Seat['lastAttack'] {
  const last = roller.lastAttack
  const counts =
    last?.targetId === targetId &&
    last.source === source &&
    steadyNow() - last.at < ATTACK_COUNTS_MS
  return counts ? last : null
}

interface Aimed {
  core: EncounterCore
  room: Room
  roller: Seat
  roll: TargetedRoll
  rules: CombatRules
  target: Combatant
  crit: boolean
}

function judge(aimed: Aimed, result: RollResult): Judgement {
  const { core, room, roller, roll, rules, target } = aimed
  const numbers = numbersOf(core, room, target)
  if (!numbers) return {}
  const seen: Judgement = { target: { id: target.id, name: numbers.name } }
  if (roll.kind.attack) {
    const { outcome } = judgeAttack(rules, result, numbers.ac)
    const { targetId, source } = roll
    roller.lastAttack = { targetId, outcome, source, at: steadyNow() }
    return { ...seen, outcome }
  }
  if (roll.kind.damage) return { ...seen, ...hurt(aimed, numbers, result) }
  if (roll.kind.heal) {
    const after = changeHp(core, room, target, result.total)
    return {
      ...seen,
      applied: { amount: result.total, healed: true, status: statusOf(rules, after) },
    }
  }
  return seen
}

const statusOf = (rules: CombatRules, numbers: CombatNumbers | null) =>
  numbers ? healthWord(rules, numbers.hp, numbers.maxHp) : 'Unknown'

function hurt(aimed: Aimed, before: CombatNumbers, result: RollResult): Judgement {
  const { core, room, roller, roll, rules, target, crit } = aimed
  const save = roll.save && savingThrow(aimed, before, roll.save)
  const blows = byType(roll, result).map(({ amount, type }) =>
    damageTaken(rules, amount, {
      saved: save?.success === true,
      half: roll.save?.half === true,
      type,
      resistances: before.resistances,
      immunities: before.immunities,
      vulnerabilities: before.vulnerabilities,
    }),
  )
  const amount = blows.reduce((sum, { damage }) => sum + damage, 0)
  const after = changeHp(core, room, target, -amount)
  // One hit, one damage roll: a roll that uses the attack uses it up.
  if (!roll.save && recentAttack(roller, roll)) roller.lastAttack = null
  if (before.hp > 0 && after && after.hp <= 0) {
    // After the roll's own line, which the event that rolled still has to write.
    queueMicrotask(() => {
      core.broadcast(room, { type: 'system', text: `${after.name} is down.` })
    })
  }
  return {
    ...(save && { save }),
    applied: {
      amount,
      notes: [...new Set(blows.flatMap(({ notes }) => notes))],
      crit,
      status: statusOf(rules, after),
    },
  }
}

function savingThrow(
  { core, room, rules, target }: Aimed,
  { saves }: CombatNumbers,
  { ability, dc }: RollSave,
): NonNullable<Judgement['save']> {
  const key = own(rules.saves, ability)
  const { swap, failure, why } = forcedRoll(core, room, target, key ? ['save', key] : ['save'])
  const reason = failure ? failure.why : why
  return {
    ability,
    dc,
    ...(failure
      ? { total: null, success: false }
      : rollSave(rules, own(saves, ability) ?? 0, dc, swap)),
    ...(reason !== null && { why: reason }),
  }
}

/** The last dice terms belong to the extra types, in their order; all the rest is of the roll's own. */
function byType(
  { damageType, damageParts }: TargetedRoll,
  { dice, total }: RollResult,
): { amount: number; type: string | null }[] {
  const groups = dice.filter((group): group is DiceTerm => 'rolls' in group)
  let at = groups.length - damageParts.reduce((sum, { terms }) => sum + terms, 0)
  if (at < 0) return [{ amount: total, type: damageType }]
  const extra = damageParts.map(({ type, terms }) => {
    const own = groups.slice(at, at + terms)
    at += terms
    return { type, amount: own.reduce((sum, { subtotal }) => sum + subtotal, 0) }
  })
  const rest = total - extra.reduce((sum, { amount }) => sum + amount, 0)
  return [{ amount: rest, type: damageType }, ...extra]
}

/** Takes hit points off or puts them back, a character's on its own sheet; answers the numbers after it. */
export function changeHp(
  core: EncounterCore,
  room: Room,
  who: Combatant,
  delta: number,
): CombatNumbers | null {
  const before = numbersOf(core, room, who)
  if (!before) return null
  if (who.kind === 'monster') {
    who.hp = clamp(before.hp + delta, 0, before.maxHp)
    healthChanged(core, room, who)
  } else if (before.pc) writeHp(core, room, before, before.pc, delta)
  return numbersOf(core, room, who)
}

/** Damage takes temporary hit points first, and healing gives none of them back. */
function writeHp(
  core: EncounterCore,
  room: Room,
  { hp, maxHp }: CombatNumbers,
  { seat, pack, character, sheet }: NonNullable<CombatNumbers['pc']>,
  delta: number,
): void {
  const key = core.rulesFor(pack)?.hitPoints
  if (key === undefined) return
  const spare = sheet.resources.find((pool) => pool.key === TEMPORARY)?.value ?? 0
  const taken = clamp(-delta, 0, spare)
  const resources = withValues(character.resources, {
    [key]: { value: clamp(hp + delta + taken, 0, maxHp) },
    ...(taken > 0 && { [TEMPORARY]: { value: spare - taken } }),
  })
  changeCharacter(core, room, seat, { ...character, resources })
}
