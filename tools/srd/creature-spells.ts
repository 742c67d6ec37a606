// The spells of a creature that roll something, as actions of their own.
import { addDice } from './dice-text.ts'
import type { CreatureAction, CreatureFact, CreatureSpell, Facts, SpellFact } from './facts.ts'
import { spellRolls } from './spell-rolls.ts'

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

/** Saves that nobody rolls in a fight. */
const OUT_OF_COMBAT = [
  'animal-messenger',
  'detect-thoughts',
  'dispel-evil-and-good',
  'gaseous-form',
]

function modifier(score: number): number {
  return Math.floor((score - 10) / 2)
}

function rolledSpell(
  of: CreatureFact,
  casting: NonNullable<CreatureAction['spellcasting']>,
  spell: SpellFact,
  cast: { level: number; uses: string },
): RolledAction | undefined {
  const rolls = spellRolls(spell)
  const dc = casting.saveDc ?? 0
  const above = cast.level - spell.level
  const own = { name: `${spell.name} (${cast.uses})`, text: spell.summary }
  if (spell.castingTime !== 'action' || OUT_OF_COMBAT.includes(spell.key)) return undefined
  if (!rolls.damage) {
    if (!rolls.save || !dc) return undefined
    return { ...own, damage: ONLY_A_SAVE, save: { ability: rolls.save, dc, half: false } }
  }
  const mod = rolls.damageMod && casting.ability ? modifier(of.abilities[casting.ability]) : 0
  const flat = mod + (rolls.flatUp ?? 0) * above
  const dice = addDice(addDice(rolls.damage, rolls.upcast, above), String(flat), flat ? 1 : 0)
  return {
    ...own,
    text: spell.summary.replace(rolls.damage, dice),
    ...(rolls.attackRoll
      ? { attack: { kind: 'Spell', bonus: casting.attackBonus ?? dc - 8 } }
      : {}),
    damage: [{ dice, type: rolls.damageType ?? '' }],
    ...(rolls.save && !rolls.attackRoll
      ? { save: { ability: rolls.save, dc, half: Boolean(rolls.halfOnSave) } }
      : {}),
  }
}

export function rolledSpells(
  of: CreatureFact,
  action: CreatureAction,
  facts: Facts,
): RolledAction[] {
  const casting = action.spellcasting
  if (!casting) return []
  const known = [
    ...(casting.atWill ?? []).map((spell) => ({ spell, uses: 'at will' })),
    ...(casting.perDay ?? []).flatMap(({ uses, spells }) =>
      spells.map((spell) => ({ spell, uses: `${uses}/day` })),
    ),
  ]
  return known.flatMap(({ spell, uses }) => {
    const told = facts.spells.find((one) => one.name === spell.name)
    if (!told) throw new Error(`${of.name} casts ${spell.name}, which the facts don't hold`)
    return rolledSpell(of, casting, told, { level: spell.level ?? told.level, uses }) ?? []
  })
}
