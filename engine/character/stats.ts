// The numbers a pack works out for a character: derived stats, skill modifiers, pools and their most.
// A formula that fails marks its own stat and leaves the rest of the sheet whole.
import { keyed, own } from '../records.ts'
import type {
  Pack,
  PackDerived,
  PackResource,
  PackSkill,
  Scope,
  Sheet,
  SheetProblem,
  SheetResource,
} from '../types.ts'
import { evaluateNumber, type FormulaResult } from './formula-value.ts'
import { clamp, numberOr, roundDown, roundHalfUp } from './numbers.ts'
import { attributeModifier } from './row-scope.ts'
import { recordOrNone } from './stored.ts'

export function resolveDerived(
  pack: Pack,
  scope: Scope,
  problems: SheetProblem[],
): Sheet['derived'] {
  const byKey = new Map(pack.derived.map((derived) => [derived.key, derived]))
  const results = new Map<string, FormulaResult>()
  for (const key of pack.derivedOrder) {
    const derived = byKey.get(key)
    if (!derived) continue
    const failed = derived.variables.find((name) => typeof results.get(name)?.error === 'string')
    const result =
      failed === undefined
        ? evaluateDerived(derived, scope)
        : { value: null, error: `depends on "${failed}", which could not be calculated` }
    if (result.error !== null && failed === undefined) {
      problems.push({ severity: 'error', key, message: `${derived.name}: ${result.error}` })
    }
    results.set(key, result)
    scope[key] = result.value ?? 0
  }
  return pack.derived.map(({ key, name, formula }) => ({
    key,
    name,
    formula,
    ...(results.get(key) ?? { value: null, error: 'could not be calculated' }),
  }))
}

function evaluateDerived({ ast, round }: PackDerived, scope: Scope): FormulaResult {
  if (!ast) return { value: null, error: 'could not be read' }
  const result = evaluateNumber(ast, scope)
  return result.error === null ? { value: rounded(result.value, round), error: null } : result
}

function rounded(value: number, how: string | null): number {
  if (how === 'floor') return roundDown(value)
  if (how === 'ceil') return Math.ceil(value) + 0
  return how === 'round' ? roundHalfUp(value) : value
}

/** `skills` is the scope's own record of them, which receives the modifiers. */
export function resolveSkills(
  pack: Pack,
  scope: Scope,
  skills: Scope,
  problems: SheetProblem[],
): Sheet['skills'] {
  return pack.skills.map((skill) => {
    const entry = recordOrNone(own(skills, skill.key))
    const rank = numberOr(entry.rank, 0)
    const proficient = entry.proficient === true
    const result = skillModifier(pack, skill, scope, { rank, proficient })
    if (result.error !== null) {
      problems.push({
        severity: 'error',
        key: skill.key,
        message: `${skill.name}: ${result.error}`,
      })
    }
    skills[skill.key] = { proficient, rank, mod: result.value ?? 0 }
    const { key, name, attribute } = skill
    return { key, name, attribute, rank, proficient, mod: result.value }
  })
}

function skillModifier(
  pack: Pack,
  { attribute }: PackSkill,
  scope: Scope,
  ticked: { rank: number; proficient: boolean },
): FormulaResult {
  const attributeValue = attribute === null ? 0 : numberOr(own(scope, attribute), 0)
  const attributeMod = attribute === null ? 0 : attributeModifier(scope, attribute, attributeValue)
  if (!pack.skillModAst) return { value: attributeMod, error: null }
  const names = Object.assign(keyed<unknown>(), ticked, { attributeValue, attributeMod })
  return evaluateNumber(pack.skillModAst, scope, names)
}

/**
 * Pools in the pack's order: a maximum sees the finished pools before it, and of those after it only
 * the stored value. `pools` is the scope's own record of them.
 */
export function resolveResources(
  pack: Pack,
  scope: Scope,
  pools: Scope,
  stored: ReadonlyMap<string, number>,
  problems: SheetProblem[],
): SheetResource[] {
  return pack.resources.map((resource) => {
    const { key, name, min, recoverOn, display } = resource
    const result = maximumOf(resource, scope)
    if (result.error !== null) {
      problems.push({ severity: 'error', key, message: `${name} max: ${result.error}` })
    }
    const max = result.value ?? 0
    const value = clamp(stored.get(key) ?? 0, min, max)
    scope[key] = value
    pools[key] = { value, max }
    const die = dieOf(resource, scope)
    return { key, name, value, max, min, recoverOn, display, die, error: result.error }
  })
}

function maximumOf({ maxValue, maxFormula }: PackResource, scope: Scope): FormulaResult {
  if (maxValue !== null) {
    return Number.isFinite(maxValue)
      ? { value: maxValue, error: null }
      : { value: null, error: "the maximum is a number that isn't usable" }
  }
  if (!maxFormula?.ast) return { value: null, error: 'could not be read' }
  const result = evaluateNumber(maxFormula.ast, scope)
  return result.error === null ? { value: roundDown(result.value), error: null } : result
}

/** Null without a usable die: a character who has no class yet has no hit die. */
function dieOf({ display, dieFormula }: PackResource, scope: Scope): number | null {
  if (display !== 'dice' || !dieFormula?.ast) return null
  const sides = roundDown(evaluateNumber(dieFormula.ast, scope).value ?? 0)
  return sides >= 2 && sides <= 100 ? sides : null
}
