import { isRecord, list, number, record, text } from '../../ground/input/read.ts'
import type { CreatureAction } from '../../protocol/index.ts'
import type { Creature } from '../tables/creature.ts'

export const USUAL_AC = 10
const USUAL_HP = 10
const USUAL_DC = 10

/**
 * A creature out of a file that anybody may have written. What it leaves out is filled in, for a fight can't do
 * without, and what can't be read counts as left out. Null without a key and a name.
 */
export function readCreature(written: unknown): Creature | null {
  const creature = record(written)
  const key = text(creature.key)
  const name = text(creature.name)
  if (!key || !name) return null
  const xp = number(creature.xp)
  const reach = number(creature.reach)
  return {
    key,
    name,
    type: text(creature.type),
    cr: text(creature.cr),
    ac: number(creature.ac) ?? USUAL_AC,
    initiative: number(creature.initiative) ?? 0,
    hp: number(creature.hp) ?? USUAL_HP,
    hpDice: text(creature.hpDice),
    speed: text(creature.speed),
    saves: Object.fromEntries(
      Object.entries(record(creature.saves)).map(([ability, bonus]) => [ability, whole(bonus)]),
    ),
    resistances: words(creature.resistances),
    immunities: words(creature.immunities),
    vulnerabilities: words(creature.vulnerabilities),
    traits: records(creature.traits).map((trait) => ({
      name: text(trait.name),
      text: text(trait.text),
    })),
    actions: records(creature.actions).map(readAction),
    ...(creature.bonusActions !== undefined && {
      bonusActions: records(creature.bonusActions).map(readAction),
    }),
    ...(xp !== null && { xp }),
    ...(reach !== null && { reach }),
  }
}

function readAction({ name, text: prose, attack, damage, save }: Record<string, unknown>) {
  const action: CreatureAction = { name: text(name) || 'Action', text: text(prose) }
  if (isRecord(attack)) action.attack = { kind: text(attack.kind), bonus: whole(attack.bonus) }
  const blows = records(damage)
    .map(({ dice, type }) => ({ dice: text(dice), type: text(type) }))
    .filter(({ dice }) => dice !== '')
  if (blows.length > 0) action.damage = blows
  if (isRecord(save)) {
    const { ability, dc, half } = save
    action.save = { ability: text(ability), dc: number(dc) ?? USUAL_DC, half: half === true }
  }
  return action
}

const records = (value: unknown) => list(value).filter(isRecord)

const words = (value: unknown) =>
  list(value)
    .map((word) => text(word))
    .filter(Boolean)

/** A bonus that dice notation can hold. */
const whole = (value: unknown) => Math.floor(number(value) ?? 0)
