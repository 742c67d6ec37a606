// A creature's actions as the encounter rolls them. One action rolls one kind of damage, so what a charge, a
// swallowed victim or an Advantage changes stands as an action of its own.
import {
  castByAction,
  ONLY_A_SAVE,
  type RolledAction,
  rolledSpells,
  spellListText,
} from './creature-spells.ts'
import type { CreatureAction, CreatureFact, Facts } from './facts.ts'
import { IN_FULL } from './notes/creatures.ts'
import { abilityName, capital } from './words.ts'

type Dice = { dice: string; type: string }[]

interface Variant {
  label: string
  damage: Dice
  /** Damage that comes of itself, with neither an attack nor a save. */
  later?: boolean
}

const NOTHING: Dice = []

function typed(damage: CreatureAction['damage']): Dice {
  return (damage ?? NOTHING).map(({ dice, type }) => ({ dice, type: capital(type) }))
}

/** When a creature's other damage counts, by the words of the action's line. */
const WHEN: [RegExp, string, 'instead' | 'more' | 'later'][] = [
  [/instead after a \d+\+ ft charge/, 'after a charge', 'instead'],
  [/after a \d+\+ ft charge: \+/, 'after a charge', 'more'],
  [/instead if target is Bloodied/, 'target Bloodied', 'instead'],
  [/instead if the attack had Advantage/, 'with Advantage', 'instead'],
  [/while Bloodied/, 'while Bloodied', 'instead'],
  [/if the target is Grappled/, 'target Grappled', 'instead'],
  [/each turn|start of each|suffocating/, 'each turn', 'later'],
  [/per 10 dry minutes/, 'every 10 dry minutes', 'later'],
]

function variant(action: CreatureAction, base: Dice): Variant | undefined {
  const other = typed(action.riderDamage)
  if (other.length === 0) return undefined
  const found = WHEN.find(([words]) => words.test(action.summary))
  if (!found)
    throw new Error(`${action.name}: when does ${other[0]?.dice} count? ${action.summary}`)
  const [, label, how] = found
  if (how === 'later') return { label, damage: other, later: true }
  return { label, damage: how === 'more' ? [...base, ...other] : [...other, ...base.slice(1)] }
}

/** A name with the notes of an action behind it: "(Recharge 5-6)", "(Bonus Action, 3/day)". */
function noted(
  action: CreatureAction,
  cost: string | undefined,
  label?: string,
  name = action.name,
): string {
  const notes = [
    cost,
    action.requires,
    action.recharge &&
      (/\d/.test(action.recharge)
        ? `Recharge ${action.recharge.replace('-', '–')}`
        : action.recharge),
    action.usesPerDay && `${action.usesPerDay}/day`,
    label,
  ].filter(Boolean)
  return notes.length ? `${name} (${notes.join(', ')})` : name
}

function attackOf({ attack }: CreatureAction): RolledAction['attack'] {
  if (typeof attack?.bonus !== 'number') return undefined
  return { kind: capital(attack.kind.replaceAll('-', ' ')), bonus: attack.bonus }
}

function saveOf({ save }: CreatureAction): RolledAction['save'] {
  if (typeof save?.dc !== 'number') return undefined
  return { ability: abilityName(save.ability), dc: save.dc, half: save.onSuccess === 'half damage' }
}

/** Damage that the line gives only to an attack with Advantage, though it stands with the rest. */
const ONLY_WITH_ADVANTAGE = /bonus damage only if the attack had Advantage/

function rolled(
  action: CreatureAction,
  own: { name: string; text: string },
  damage: Dice,
): RolledAction {
  const attack = attackOf(action)
  // After a hit the save is about what the line says next, and must not undo the damage.
  const save = attack ? undefined : saveOf(action)
  const harm = damage.length || !save ? damage : ONLY_A_SAVE
  return {
    ...own,
    ...(attack ? { attack } : {}),
    ...(harm.length ? { damage: harm } : {}),
    ...(save ? { save } : {}),
  }
}

function actionsOf(
  of: CreatureFact,
  action: CreatureAction,
  facts: Facts,
  cost?: string,
): RolledAction[] {
  const spells = spellListText(action.spellcasting)
  const own = {
    name: noted(action, cost),
    text: [`${action.summary.replace(/\.$/, '')}.`, spells].filter(Boolean).join(' '),
  }
  const all = typed(action.damage)
  const other = typed(action.riderDamage)
  if (ONLY_WITH_ADVANTAGE.test(action.summary)) {
    return [
      rolled(action, own, all.slice(0, 1)),
      rolled(action, { name: noted(action, cost, 'with Advantage'), text: '' }, all),
    ]
  }
  // "Otherwise takes the damage": the save is rolled against it.
  if (/otherwise (?:takes )?the (?:psychic )?damage/.test(action.summary)) {
    return [rolled(action, own, other)]
  }
  const [spell, ...others] = castByAction(of, action, facts, (name, part) =>
    noted(action, cost, part, action.casts?.length === 1 ? action.name : name),
  )
  if (spell && action.casts?.length === 1) {
    return [{ ...spell, ...own, text: `${own.text} ${spell.text}` }, ...others]
  }
  const more = variant(action, all)
  const named = more && { name: noted(action, cost, more.label), text: '' }
  return [
    rolled(action, own, all),
    ...(more && named
      ? [more.later ? { ...named, damage: more.damage } : rolled(action, named, more.damage)]
      : []),
    ...rolledSpells(of, action, facts),
    ...(spell ? [spell, ...others] : []),
  ]
}

/** An action with what its line leaves out, or the parts that it has. */
function inFull(of: CreatureFact, action: CreatureAction): CreatureAction[] {
  return (IN_FULL[of.key]?.[action.name] ?? [{}]).map((more) => ({ ...action, ...more }))
}

export function creatureActions(of: CreatureFact, facts: Facts): RolledAction[] {
  return (of.actions ?? [])
    .flatMap((action) => inFull(of, action))
    .flatMap((action) => actionsOf(of, action, facts))
}

/** An aura or a death burst: a trait that is rolled, and so needs a button. */
export function isRolled({ damage, riderDamage, save }: CreatureAction): boolean {
  return Boolean(damage ?? riderDamage ?? save)
}

/** Everything done outside the action: rolled traits, bonus actions, reactions and legendary actions. */
export function furtherActions(of: CreatureFact, facts: Facts): RolledAction[] {
  const each = (actions: CreatureAction[] | undefined, cost?: string) =>
    (actions ?? [])
      .flatMap((action) => inFull(of, action))
      .flatMap((action) => actionsOf(of, action, facts, cost))
  return [
    ...each(of.traits?.filter(isRolled)),
    ...each(of.bonusActions, 'Bonus Action'),
    ...each(of.reactions, 'Reaction'),
    ...each(of.legendaryActions, 'Legendary'),
  ]
}
