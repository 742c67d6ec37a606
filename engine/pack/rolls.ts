// Roll templates, which say how the sheet rolls, and roll modes, which change the dice of every roll.
import { FormulaError } from '../formula/error.ts'
import { collectVariables } from '../formula/evaluate.ts'
import { parse } from '../formula/parse.ts'
import { DICE_IN_TEXT, DICE_TERM, shown } from '../terms.ts'
import type { Keyed, RollMode, RollTemplate } from '../types.ts'
import { warnOfDiceNotAdded } from './added-dice.ts'
import { checkEntryKey, formulaHint, isRecord, keyed, readList } from './checks.ts'
import type { Reporter } from './problems.ts'
import { textOr } from './stats.ts'

type Raw = Record<string, unknown>

/** "{attributeMod}": filled in from what the player clicked. */
const PLACEHOLDER = /\{([A-Za-z_]\w*)\}/g

/**
 * A template without formula text is left out, but one whose text doesn't parse is reported and
 * kept, with ast null and no variables. Code that uses a template must therefore allow for a null
 * ast.
 */
export function readRollTemplates(raw: Raw, reporter: Reporter): RollTemplate[] {
  const templates: RollTemplate[] = []
  for (const [at, entry] of readList(raw, reporter, 'rollTemplates').entries()) {
    if (!checkEntryKey(entry, reporter, 'rollTemplates', at)) continue
    const { key, formula } = entry
    if (typeof formula !== 'string' || formula.trim() === '') {
      reporter.error(['rollTemplates', at], `roll template "${key}" has no "formula"`)
      continue
    }
    // Placeholders are listed in the order of the text, and one that is used twice appears twice.
    const template: RollTemplate = {
      at,
      key,
      name: textOr(entry.name, key),
      formula,
      appliesTo: entry.appliesTo || null,
      placeholders: Array.from(formula.matchAll(PLACEHOLDER), (match) => match[1] ?? ''),
      ast: null,
      variables: [],
    }
    // The tree holds only what isn't dice: "1d20 + {mod}" is parsed as "0000 + 00000".
    try {
      template.ast = parse(withoutDice(formula, PLACEHOLDER))
      template.variables = [...collectVariables(template.ast)]
      // Here the placeholders are zeros but the dice are still in place. Both texts have the same
      // length, so positions in one hold for the other.
      warnOfDiceNotAdded(
        formula,
        formula.replace(PLACEHOLDER, zeros),
        `roll template "${key}"`,
        ['rollTemplates', at, 'formula'],
        reporter,
      )
    } catch (error) {
      // Only a fault in the formula becomes a problem of the pack; any other error is a bug and
      // goes on to the caller.
      if (!(error instanceof FormulaError)) throw error
      reporter.error(
        ['rollTemplates', at, 'formula'],
        `roll template "${key}": ${error.message}`,
        formulaHint(formula, error),
      )
    }
    templates.push(template)
  }
  return templates
}

/**
 * The half of a roll's text that the formula language can check: placeholders and dice read as 0.
 * Each becomes as many zeros as it had characters, so that an error points at its place in the text
 * as written.
 */
export function withoutDice(text: string, placeholder: RegExp): string {
  // Placeholders go first, so that letters in their names can't be taken for dice. The pattern
  // passed in needs the g flag, or only the first placeholder would be replaced.
  return text.replace(placeholder, zeros).replace(DICE_IN_TEXT, zeros)
}

function zeros(taken: string): string {
  return '0'.repeat(taken.length)
}

export function readRollModes(raw: Raw, reporter: Reporter): RollMode[] {
  const modes: RollMode[] = []
  const seen = new Set<string>()
  for (const [at, entry] of readList(raw, reporter, 'rollModes').entries()) {
    if (!checkEntryKey(entry, reporter, 'rollModes', at)) continue
    const { key, swap = {} } = entry
    if (seen.has(key)) {
      reporter.error(['rollModes', at, 'key'], `duplicate roll mode "${key}"`)
      continue
    }
    // The key is taken before swap is checked, so a later mode with the same key is a duplicate
    // even if this one is then dropped for its swap.
    seen.add(key)
    if (!isRecord(swap)) {
      reporter.error(
        ['rollModes', at, 'swap'],
        `roll mode "${key}": "swap" must be an object`,
        'like { "1d20": "2d20kh1" }',
      )
      continue
    }
    modes.push({ at, key, name: textOr(entry.name, key), swap: readSwap(swap, key, at, reporter) })
  }
  return modes
}

/**
 * Keys are stored in lower case, so two spellings that differ only in case share one entry and the
 * later one wins. A bad pair is reported and left out while the rest are kept.
 */
function readSwap(swap: Raw, key: string, at: number, reporter: Reporter): Keyed<string> {
  const read = keyed<string>()
  for (const [from, to] of Object.entries(swap)) {
    if (DICE_TERM.test(from) && typeof to === 'string' && DICE_TERM.test(to)) {
      read[from.toLowerCase()] = to.toLowerCase()
      continue
    }
    reporter.error(
      ['rollModes', at, 'swap', from],
      `roll mode "${key}" swaps "${from}" for "${shown(to)}", but both sides must be single dice terms`,
      'like "1d20" or "2d20kh1"',
    )
  }
  return read
}
