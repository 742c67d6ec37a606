// A roll from the sheet through one of the pack's roll templates. Builds the notation; never rolls.
import { keyed, own } from '../records.ts'
import type { BuiltRoll, Keyed, Pack, RollRefusal, Sheet } from '../types.ts'
import { plainDecimal, roundDown } from './numbers.ts'
import { findMode } from './roll-mode.ts'
import { compileRoll } from './roll-text.ts'
import { attributeModifier } from './row-scope.ts'
import { textOf } from './text.ts'

const PLACEHOLDER = /\{([A-Za-z_]\w*)\}/g

/**
 * What was clicked: the key of a `skill` or an `attribute`, or the name of a number on the sheet as
 * `stat`. Any other finite numbers fill placeholders of their own names.
 */
export type RollContext = Readonly<Record<string, unknown>>

export function buildRoll(
  pack: Pack,
  sheet: Sheet,
  templateKey: string,
  context: RollContext = {},
  modeKey?: string | null,
): BuiltRoll | RollRefusal {
  const template = pack.rollTemplates.find((one) => one.key === templateKey)
  if (!template) return { error: `no roll template called "${textOf(templateKey)}"` }
  const found = findMode(pack, modeKey)
  if ('error' in found) return found
  const substitutions = substitutionsFor(sheet, context)
  if ('refusal' in substitutions) return { error: substitutions.refusal }

  const { mode } = found
  const text = fillTemplate(template.formula, substitutions.numbers)
  const built = compileRoll(text, sheet.scope, substitutions.numbers, mode?.swap ?? null)
  if ('error' in built) return { error: `roll template "${template.key}": ${built.error}` }
  return { ...built, template: template.name, mode: mode?.name ?? null }
}

function substitutionsFor(
  sheet: Sheet,
  context: RollContext,
): { numbers: Keyed<number> } | { refusal: string } {
  const numbers = keyed<number>()
  for (const [name, value] of Object.entries(context)) {
    if (typeof value === 'number' && Number.isFinite(value)) numbers[name] = value
  }
  const asked = (name: string): string | null => textOf(own(context, name)) || null

  const skillKey = asked('skill')
  if (skillKey !== null) {
    const skill = sheet.skills.find((one) => one.key === skillKey)
    if (!skill) return { refusal: `no skill called "${skillKey}"` }
    numbers.attributeMod = skill.mod ?? 0
    numbers.proficient = skill.proficient ? 1 : 0
    numbers.rank = skill.rank
  }

  const attributeKey = asked('attribute')
  if (attributeKey !== null) {
    const attribute = sheet.attributes.find((one) => one.key === attributeKey)
    if (!attribute) return { refusal: `no attribute called "${attributeKey}"` }
    numbers.attributeMod = attributeModifier(sheet.values, attributeKey, attribute.value)
    numbers.attributeValue = attribute.value
  }

  const stat = asked('stat')
  if (stat !== null) {
    const value = own(sheet.values, stat)
    if (typeof value !== 'number') return { refusal: `no number on this sheet called "${stat}"` }
    numbers.value = value
  }
  return { numbers }
}

/**
 * Placeholders stand bare, so that "{attributeMod}d6" rolls as many dice as the number says. As part of
 * a die term a number is whole and never negative: "2.5d6" would read as 5d6, and "-2d6" as 2d6.
 */
function fillTemplate(formula: string, numbers: Keyed<number>): string {
  return formula.replace(PLACEHOLDER, (all: string, name: string, at: number) => {
    const value = own(numbers, name) ?? 0
    const isDice =
      /^d[\d{]/i.test(formula.slice(at + all.length)) ||
      /(?:^|[^A-Za-z_$.])(?:d|k[hl])$/i.test(formula.slice(0, at))
    return plainDecimal(isDice ? Math.max(0, roundDown(value)) : value)
  })
}
