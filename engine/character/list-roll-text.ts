// The text of a row's roll: its own dice, what riders, a higher cast level and tags add, and which of
// the added dice are of another damage type.
import { DICE_EXPRESSION } from '../terms.ts'
import type {
  DamagePart,
  Keyed,
  ListRoll,
  PackList,
  Rider,
  RollRefusal,
  Scope,
  SheetTag,
} from '../types.ts'
import { evaluateNumber } from './formula-value.ts'
import { clamp, plainDecimal, roundDown } from './numbers.ts'
import { applyRiders } from './riders.ts'
import { compileRoll, type RollParts } from './roll-text.ts'
import {
  atLeast,
  type Dice,
  leastDice,
  levelsAbove,
  multiplyDice,
  partOf,
  scaledDice,
  secondDice,
} from './row-dice.ts'
import { textOf } from './text.ts'

const PLACEHOLDER = /\{([A-Za-z_]\w*)(\??)\}/g
const MAX_MULTIPLIER = 10

export interface ListRollRequest {
  list: PackList
  roll: ListRoll
  values: Keyed<unknown>
  tags: readonly SheetTag[]
  character: Scope
  /** The row's names, from `rowScope`. */
  row: Scope
  swaps: Keyed<string> | null
  riders: readonly Rider[]
}

export interface ListRollParts extends RollParts {
  riders: string[]
  damageParts: DamagePart[]
}

export function compileListRoll(request: ListRollRequest): ListRollParts | RollRefusal {
  const { roll, values, tags, character, swaps } = request
  if (!roll.ast) return { error: `list roll "${roll.key}" could not be read` }
  if (roll.when !== null && values[roll.when] !== true) {
    return { error: `this row doesn't have "${roll.when}" ticked`, unavailable: true }
  }
  const ridden =
    request.riders.length > 0
      ? applyRiders(request.riders, roll.key, character, request.row)
      : { row: request.row, added: '', names: [] }
  const filled = fillPlaceholders(roll, values, leastDice(roll, character, ridden.row))
  if (filled.missing !== null) {
    return { error: `no ${filled.missing} set for this row`, unavailable: true }
  }

  let text = filled.text
  if (roll.multiplierAst) {
    const multiplier = evaluateNumber(roll.multiplierAst, character, ridden.row)
    if (multiplier.error !== null) return { error: `diceMultiplier: ${multiplier.error}` }
    text = multiplyDice(text, clamp(roundDown(multiplier.value), 1, MAX_MULTIPLIER))
  }

  const tagged = addTags(roll, tags, textOf(values[roll.damageType]))
  const levels = levelsAbove(roll, character, ridden.row)
  const second = secondDice(roll, values, levels)
  const gained = scaledDice(roll.scaleDice?.column, values, levels)
  const added = ridden.added + gained + tagged.added + second.added
  // In brackets, or a roll that ends in a choice ("big ? 2 : 1") would add the rest to one side of it.
  if (added !== '') text = `(${text})${added}`

  const built = compileRoll(text, character, ridden.row, swaps)
  if ('error' in built) return built
  return { ...built, riders: ridden.names, damageParts: [...tagged.parts, ...second.parts] }
}

/** Dice columns go in between round brackets; "{name?}" may be empty. */
function fillPlaceholders(
  { formula }: ListRoll,
  values: Keyed<unknown>,
  least: Dice | null,
): { text: string; missing: string | null } {
  let missing: string | null = null
  const text = formula.replace(PLACEHOLDER, (_all, column: string, optional: string) => {
    const dice = textOf(values[column]).trim()
    if (DICE_EXPRESSION.test(dice)) return `(${atLeast(dice, least)})`
    if (optional === '') missing = column
    return '0'
  })
  return { text, missing }
}

/** Dice of a damage type of their own stand last, so that their results can be told apart. */
function addTags(
  roll: ListRoll,
  tags: readonly SheetTag[],
  damageType: string,
): { added: string; parts: DamagePart[] } {
  let added = ''
  let typed = ''
  const parts: DamagePart[] = []
  for (const tag of tags) {
    if (!tag.on) continue
    if (roll.attack && tag.attack !== 0) added += `+(${plainDecimal(tag.attack)})`
    if (!roll.damage) continue
    if (tag.dice !== '' && (tag.diceWhen === '' || tag.diceOn)) {
      if (tag.damageType === '' || tag.damageType.toLowerCase() === damageType.toLowerCase()) {
        added += `+${tag.dice}`
      } else {
        typed += `+${tag.dice}`
        parts.push(...partOf(tag.damageType, tag.dice))
      }
    }
    if (tag.damage !== 0) added += `+(${plainDecimal(tag.damage)})`
  }
  return { added: added + typed, parts }
}
