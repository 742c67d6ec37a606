// What spending a hit die on a short rest does.
import type { FormulaNode, Pack, Rests } from '../types.ts'
import { isRecord, numberOr } from './checks.ts'
import { isGiven } from './columns.ts'
import { named, readFormula } from './formulas.ts'
import type { Reporter } from './problems.ts'

type Raw = Record<string, unknown>

const NOTHING: FormulaNode = { type: 'number', value: 0 }

/**
 * Three outcomes: null when no rests are given, an empty object when they hold no hitDice, and a
 * filled hitDice otherwise. A hitDice that isn't an object is read as {}, so resource and heals
 * are each looked up as missing.
 */
export function readRests(
  { rests }: Raw,
  reporter: Reporter,
  pack: Pick<Pack, 'resources'>,
): Rests | null {
  if (!isGiven(rests)) return null
  const written = isRecord(rests) ? rests.hitDice : undefined
  if (!isGiven(written)) return {}
  const hitDice: Raw = isRecord(written) ? written : {}
  const path = ['rests', 'hitDice']

  // An unknown key is reported, but its text still goes into the result, so both members are
  // checked in one pass.
  const resource = (member: string): string => {
    const key = hitDice[member]
    if (!pack.resources.some((known) => known.key === key)) {
      reporter.error(
        [...path, member],
        `rests.hitDice.${member}: no resource called "${named(key)}"`,
      )
    }
    return named(key)
  }
  const formula = (member: string): FormulaNode => {
    const place = {
      reporter,
      path: [...path, member],
      label: `rests.hitDice.${member}`,
      caret: false,
    }
    // A missing formula counts as 0 and an unreadable one becomes NOTHING, so die and bonus hold a
    // tree either way.
    return readFormula(hitDice[member] ?? 0, place)?.ast ?? NOTHING
  }
  return {
    hitDice: {
      resource: resource('resource'),
      heals: resource('heals'),
      minimum: Math.floor(numberOr(hitDice.minimum, 1)),
      die: formula('die'),
      bonus: formula('bonus'),
    },
  }
}
