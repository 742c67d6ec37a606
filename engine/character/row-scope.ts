// The names a list row gives its own rolls. They hide the character's names of the same key.
import { keyed, own } from '../records.ts'
import type { Keyed, PackList, Scope } from '../types.ts'
import { numberFrom } from './formula-value.ts'
import { numberOr } from './numbers.ts'
import { textOf } from './text.ts'

/** `castLevel` is the slot a spell is cast with, when that is above the spell's own level. */
export function rowScope(
  list: PackList,
  values: Keyed<unknown>,
  character: Scope,
  castLevel?: number,
): Scope {
  const scope = keyed<unknown>()
  for (const { key, type } of list.columns) {
    const value = values[key]
    if (type === 'number') scope[key] = typeof value === 'number' ? numberOr(value, 0) : 0
    else if (type === 'boolean') scope[key] = value === true
    else if (type === 'attribute') {
      const attribute = textOf(value)
      const score = numberOr(own(character, attribute), 0)
      scope[`${key}Value`] = score
      scope[`${key}Mod`] = attributeModifier(character, attribute, score)
    }
  }
  if (list.casting) {
    const ownLevel = numberOr(values[textOf(list.casting.levelColumn)], 0)
    scope.castLevel = Math.max(ownLevel, numberOr(castLevel, ownLevel))
  }
  // In the pack's order: a later value may read an earlier one.
  for (const { key, ast } of list.rowDerived) scope[key] = numberFrom(ast, 0, character, scope)
  return scope
}

/** A pack that has no modifiers uses the scores themselves. */
export function attributeModifier(scope: Scope, attribute: string, score: number): number {
  const modifier = own(scope, `${attribute}Mod`)
  return typeof modifier === 'number' ? modifier : score
}
