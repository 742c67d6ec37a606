// Resources: the pools a character spends and gets back.
import { FormulaError, parse } from '../formula/parse.ts'
import { shown } from '../terms.ts'
import type { EntryFormula, PackResource, RecoverRule, RestKind } from '../types.ts'
import { checkEntryKey, isRecord, numberOr, readList } from './checks.ts'
import type { Reporter } from './problems.ts'
import { textOr } from './stats.ts'

const REST_KINDS: readonly RestKind[] = ['short', 'long']

/**
 * Entries with a faulty key or without a usable max are reported and left out. The result can thus
 * be shorter than the list in the file, and `at` keeps each entry's original place for later
 * reports.
 */
export function readResources(raw: Record<string, unknown>, reporter: Reporter): PackResource[] {
  const resources: PackResource[] = []
  for (const [at, entry] of readList(raw, reporter, 'resources').entries()) {
    if (!checkEntryKey(entry, reporter, 'resources', at)) continue
    const { key, max } = entry
    const recoverOn = textOr(entry.recoverOn, 'manual')
    // Recovery and start are read before the max is judged, so an entry that is dropped for its
    // max still has its other faults reported.
    const recover = readRecovery(entry.recover, recoverOn, key, at, reporter)
    const start = readStart(entry.start, key, at, reporter)
    // A max of 10 fills maxValue and leaves maxFormula null; "str * 2" does the reverse. At least
    // one is set on every resource that is kept.
    const maxValue = numberOr(max, null)
    const maxFormula = entryFormula(key, max)
    if (maxValue === null && !maxFormula) {
      reporter.error(['resources', at], `resource "${key}" needs a "max" (a number or a formula)`)
      continue
    }
    // An unknown display quietly becomes a bar, and a die is ignored unless the display is "dice".
    const display = entry.display === 'vitality' || entry.display === 'dice' ? entry.display : 'bar'
    resources.push({
      at,
      key,
      name: textOr(entry.name, key),
      recoverOn,
      min: numberOr(entry.min, 0),
      maxValue,
      maxFormula,
      start,
      display,
      dieFormula: display === 'dice' ? entryFormula(key, entry.die) : null,
      recover,
    })
  }
  return resources
}

/** What comes back on each kind of rest. Packs of old say it with `recoverOn` alone. */
function readRecovery(
  written: unknown,
  recoverOn: string,
  key: string,
  at: number,
  reporter: Reporter,
): PackResource['recover'] {
  // A `recover` record takes over completely, and recoverOn then has no say. Without one,
  // "shortRest" also refills on a long rest, and any value other than these two restores nothing.
  if (!isRecord(written)) {
    if (recoverOn === 'longRest') return { long: { mode: 'all' } }
    if (recoverOn === 'shortRest') return { short: { mode: 'all' }, long: { mode: 'all' } }
    return {}
  }
  const recover: PackResource['recover'] = {}
  for (const kind of REST_KINDS) {
    const rule = written[kind]
    // A blank rule leaves the kind out of the result, so nothing comes back on that rest.
    if (rule === undefined || rule === null || rule === '') continue
    try {
      recover[kind] = readRule(rule)
    } catch (error) {
      if (!(error instanceof FormulaError)) throw error
      reporter.error(
        ['resources', at, 'recover', kind],
        `resource "${key}" recover.${kind}: ${error.message}`,
        'use "all", "empty", or a formula for how much comes back',
      )
    }
  }
  return recover
}

function readRule(rule: unknown): RecoverRule {
  if (rule === 'all' || rule === 'empty') return { mode: rule }
  // Everything else is taken as a formula for the amount. A slip such as "alll" therefore parses
  // as a name, and it is checkRests that warns about it later.
  const formula = shown(rule)
  return { mode: 'add', formula, ast: parse(formula) }
}

function readStart(start: unknown, key: string, at: number, reporter: Reporter): number | 'full' {
  const amount = numberOr(start, null)
  if (amount !== null) return amount
  // Leaving start out means "full" without a report. Other values that give no number are
  // reported, and "full" stands in so that reading can go on.
  if (start !== undefined && start !== 'full') {
    reporter.error(
      ['resources', at, 'start'],
      `resource "${key}" has start ${JSON.stringify(start)}`,
      'use "full" or a number',
    )
  }
  return 'full'
}

/** A formula whose names can be checked only once every block is read. */
function entryFormula(key: string, formula: unknown): EntryFormula | null {
  // Numbers and blank text give null.
  if (typeof formula !== 'string' || formula.trim() === '') return null
  return { key, formula, ast: null, variables: [] }
}
