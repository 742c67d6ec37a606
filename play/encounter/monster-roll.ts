import { type Answer, refuse } from '../../protocol/index.ts'
import { openSave, withBonus } from '../combat/judge.ts'
import type { Encounters, TargetedPlan } from '../core.ts'
import { rollFormula } from '../dice/roll.ts'
import { MAX_ROLL_LABEL, speaker } from '../tables/announce.ts'
import type { Room, Seat } from '../tables/room.ts'
import { targeted } from './targeted.ts'
import { combatantById, type EncounterCore, packOf } from './tracker.ts'

/** The GM rolls a monster's attack or damage. Everybody sees it, and it is judged like any other. */
export function monsterRoll(
  core: EncounterCore,
  room: Room,
  gm: Seat,
  { combatantId, action: index, part, targetId, mode }: Parameters<Encounters['monsterRoll']>[2],
): Answer {
  const pack = packOf(core, room)
  const monster = combatantById(room, combatantId)
  if (monster?.kind !== 'monster' || !core.rulesFor(pack)) {
    return refuse('That creature isn’t in the encounter.')
  }
  const { creature } = monster
  const action = [...creature.actions, ...(creature.bonusActions ?? [])][index]
  if (!action) return refuse('No such action.')
  const isAttack = part === 'attack'
  const rollMode = isAttack && mode ? pack?.rollModes.find(({ key }) => key === mode) : undefined
  const damage = action.damage ?? []
  let notation: string
  if (isAttack) {
    if (!action.attack) return refuse(`${action.name} isn’t an attack roll.`)
    notation = withBonus('1d20', action.attack.bonus, rollMode?.swap)
  } else {
    if (damage.length === 0) return refuse(`${action.name} has no damage to roll.`)
    notation = damage.map(({ dice }) => dice).join('+')
  }

  const plan: TargetedPlan = targetId
    ? targeted(core, room, gm, {
        targetId,
        kind: { attack: isAttack, damage: !isAttack, heal: false },
        notation,
        save: isAttack ? null : (action.save ?? null),
        damageType: damage[0]?.type ?? null,
        damageParts: [],
        source: `monster:${combatantId}:${index}`,
        hasAttack: Boolean(action.attack),
      })
    : { before: { notation, crit: false }, after: () => ({}) }
  if ('refuse' in plan) return refuse(plan.refuse)
  const rolled = rollFormula(plan.before.notation)
  if ('error' in rolled) return refuse(rolled.error)
  const judged = plan.after(rolled)
  core.broadcast(room, {
    type: 'roll',
    ...speaker(gm),
    character: monster.name,
    label: `${action.name} · ${isAttack ? 'Attack' : 'Damage'}`.slice(0, MAX_ROLL_LABEL),
    mode: rollMode?.name ?? null,
    ...rolled,
    secret: false,
    ...judged,
    ...(!isAttack && action.save && !judged.target && { text: openSave(action.save) }),
  })
  return { ok: true }
}
