// The spells of a creature that roll something, as actions of their own.
import { addDice } from './dice-text.ts'
import type { CreatureAction, CreatureFact, CreatureSpell, Facts, SpellFact } from './facts.ts'
import { type SpellRolls, spellRolls } from './spell-rolls.ts'

export interface RolledAction {
  name: string
  text: string
  attack?: { kind: string; bonus: number }
  damage?: { dice: string; type: string }[]
  save?: { ability: string; dc: number; half: boolean }
}

/** Damage of nothing: the way to have a target's save rolled when it is about something else. */
export const ONLY_A_SAVE = [{ dice: '0', type: '' }]

function spellWords({ name, level, note }: CreatureSpell): string {
  const more = [level && `level ${level}`, note].filter(Boolean).join(', ')
  return more ? `${name} (${more})` : name
}

/** "At will: Light, Mage Hand. 2/day each: Fireball (level 4)." */
export function spellListText(casting: CreatureAction['spellcasting']): string {
  const will = casting?.atWill?.map(spellWords).join(', ')
  const days = casting?.perDay?.map(
    ({ uses, spells }) =>
      `${uses}/day${spells.length > 1 ? ' each' : ''}: ${spells.map(spellWords).join(', ')}.`,
  )
  return [will && `At will: ${will}.`, ...(days ?? [])].filter(Boolean).join(' ')
}

export function modifier(score: number): number {
  return Math.floor((score - 10) / 2)
}

interface Caster {
  dc: number
  attackBonus: number
  /** Of the ability it casts with. */
  mod: number
}

/** How well a creature casts, by its Spellcasting where an action doesn't say otherwise. */
function casterOf(of: CreatureFact, action: CreatureAction): Caster {
  const usual = of.actions?.find(({ spellcasting }) => spellcasting)?.spellcasting
  const casting = { ...usual, ...action.spellcasting }
  const mod = casting.ability ? modifier(of.abilities[casting.ability]) : 0
  const told = Number(/DC (\d+)/.exec(action.summary)?.[1] ?? 0)
  const dc = told || (casting.saveDc ?? 8 + of.proficiencyBonus + mod)
  return { dc, attackBonus: casting.attackBonus ?? dc - 8, mod }
}

/** Spells whose dice stay as they are while there are more of them. */
const COUNTED = ['Three', 'Four', 'Five', 'Six', 'Seven', 'Eight']

/** What a spell does at this level, in the words of its own line. */
function textAt(spell: SpellFact, rolls: SpellRolls, above: number): string {
  if (above === 0) return spell.summary
  const gains = [
    [rolls.damage, rolls.upcast],
    [rolls.second, rolls.secondUpcast],
    [rolls.later, rolls.laterUpcast],
    [rolls.healing, rolls.healUpcast],
  ] as const
  const raised = new Map(gains.map(([dice = '', more]) => [dice, addDice(dice, more, above)]))
  const text = spell.summary.replace(/\d+d\d+/g, (dice) => raised.get(dice) ?? dice)
  const targets = (spell.extraTargetsPerSlotLevel ?? 0) * above
  const more = targets ? ` ${targets} more target${targets > 1 ? 's' : ''}.` : ''
  return text.replace(/^Three/, COUNTED[above] ?? 'Three') + more
}

/** The spell's rolls, each as an action named by `name`; none for one that rolls nothing. */
function rolledSpell(
  spell: SpellFact,
  { dc, attackBonus, mod }: Caster,
  level: number,
  name: (part?: string) => string,
): RolledAction[] {
  const rolls = spellRolls(spell)
  const above = level - spell.level
  const own = { name: name(), text: textAt(spell, rolls, above) }
  const saving = (ability: string | undefined) =>
    ability ? { save: { ability, dc, half: Boolean(rolls.halfOnSave) } } : {}
  const dice = (base: string, more: string | undefined, flat: number) =>
    addDice(addDice(base, more, above), String(flat), flat ? 1 : 0)

  const first: RolledAction[] = []
  if (rolls.damage) {
    const flat = (rolls.damageMod ? mod : 0) + (rolls.flatUp ?? 0) * above
    const { second, secondType = '', secondUpcast } = rolls
    first.push({
      ...own,
      ...(rolls.attackRoll
        ? { attack: { kind: 'Spell', bonus: attackBonus } }
        : saving(rolls.save)),
      damage: [
        { dice: dice(rolls.damage, rolls.upcast, flat), type: rolls.damageType ?? '' },
        ...(second ? [{ dice: dice(second, secondUpcast, 0), type: secondType }] : []),
      ],
    })
  } else if (rolls.save) {
    first.push({ ...own, damage: ONLY_A_SAVE, save: { ability: rolls.save, dc, half: false } })
  }
  if (!rolls.later) return first
  const type = rolls.laterType ?? rolls.damageType ?? ''
  const later = dice(rolls.later, rolls.laterUpcast, rolls.laterMod ? mod : 0)
  return [
    ...first,
    {
      name: name(rolls.laterNote),
      text: '',
      damage: [{ dice: later, type }],
      ...saving(rolls.laterSave),
    },
  ]
}

function spellNamed(name: string, of: CreatureFact, facts: Facts): SpellFact {
  const spell = facts.spells.find((one) => one.name === name)
  if (!spell) throw new Error(`${of.name} casts ${name}, which the facts don't hold`)
  return spell
}

/** The spells of a Spellcasting action. */
export function rolledSpells(
  of: CreatureFact,
  action: CreatureAction,
  facts: Facts,
): RolledAction[] {
  const casting = action.spellcasting
  const known = [
    ...(casting?.atWill ?? []).map((spell) => ({ spell, uses: 'at will' })),
    ...(casting?.perDay ?? []).flatMap(({ uses, spells }) =>
      spells.map((spell) => ({ spell, uses: `${uses}/day` })),
    ),
  ]
  return known.flatMap(({ spell, uses }) => {
    const told = spellNamed(spell.name, of, facts)
    const name = (part?: string) => `${spell.name} (${[uses, part].filter(Boolean).join(', ')})`
    return rolledSpell(told, casterOf(of, action), spell.level ?? told.level, name)
  })
}

/** The spells that any other action casts. `name` gives what stands on the button of a spell's part. */
export function castByAction(
  of: CreatureFact,
  action: CreatureAction,
  facts: Facts,
  name: (spell: string, part?: string) => string,
): RolledAction[] {
  return (action.casts ?? []).flatMap((cast) => {
    const spell = spellNamed(cast, of, facts)
    const level = Number(action.summary.split(`${cast} (level `)[1]?.charAt(0) ?? spell.level)
    return rolledSpell(spell, casterOf(of, action), level, (part) => name(cast, part))
  })
}
